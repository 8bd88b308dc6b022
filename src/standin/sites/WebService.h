#pragma once

#include "base/HttpMessage.h"
#include "standin/Refusal.h"
#include "standin/accounts/Accounts.h"

#include <map>

namespace StandIn {

/// What stands behind the "?" of an address, or in the body of a form.
std::map<std::string, std::string> ReadParameters(std::string_view text);

/// What a client asks a web service.
struct Question {
    int32_t AccountId = -1;       ///< who asks, or -1 where everybody may
    std::vector<int64_t> Numbers; ///< those in the path, for "{0}" and so on
    std::map<std::string, std::string> Parameters;
    std::string Body;
    std::string Token; ///< that he sends along, whoever has given it

    /// The body as a record. Refuses what is none.
    template <class T> T Read() const;
    /// A parameter, or what counts without it.
    template <class T> T Get(const std::string& name, T otherwise = {}) const {
        const auto found = Parameters.find(name);
        return found == Parameters.end() ? otherwise : base::Json(found->second).Get<T>(otherwise);
    }
};

struct Reply {
    Reply() = default;
    template <class T>
    Reply(const T& value, Status code = Done) : Json(base::ToJson(value, base::CompactJson)), Code(code) {}
    Reply(const base::Json& value, Status code = Done) : Json(value.ToString()), Code(code) {}
    std::string Json;
    Status Code = Done;
};

/// One thing that can be asked, and who answers: a function from a Question to a Reply, to what the reply holds as
/// JSON, or to nothing.
struct WebRow {
    enum Who : uint8_t { Players, Everybody };

    /// The path is "/metagame/clans/{0}/members".
    template <class F>
    WebRow(std::string method, std::string path, F answer, Who mayAsk = Players)
        : Method(std::move(method)), Path(std::move(path)), MayAsk(mayAsk), Answer([answer](const Question& question) {
              if constexpr (std::is_void_v<std::invoke_result_t<F, const Question&>>)
                  return answer(question), Reply();
              else
                  return Reply(answer(question));
          }) {}

    std::string Method, Path;
    Who MayAsk; ///< players prove their accounts
    std::function<Reply(const Question&)> Answer;
};

/// Answers what clients ask with plain requests, as its rows say. Each question is a turn of the store.
class WebService {
public:
    WebService(base::Ref<Accounts> accounts, std::vector<std::vector<WebRow>> rows);

    /// Answers a request that comes to a Gateway.
    Duskel::Async::Task<base::HttpResponse> operator()(const base::HttpRequest& request) const;
    /// The same at once, on the thread of the store.
    base::HttpResponse Answer(const base::HttpRequest& request) const;

private:
    Reply Ask(const base::HttpRequest& request) const;

    base::Ref<Accounts> m_accounts;
    std::shared_ptr<const std::vector<WebRow>> m_rows;
};

template <class T> T Question::Read() const {
    try {
        T record;
        return std::move(base::Populate(record, Body));
    } catch (const base::Exception& error) {
        throw Refusal(BadRequest, error.Message());
    }
}

}
