#pragma once

#include "base/HttpMessage.h"
#include "servers/Reports.h"

namespace GameServers {

/// The texts of the pages in one language. Edited by hand in content/server/support_pages.json.
struct SupportTexts {
    struct Page {
        std::string Title, Text;
        RECORD(Page)
    };
    std::string Code;                      ///< the language code that browsers use
    BXDictionary<std::string, Page> Pages; ///< by path
    std::string Send, Thanks;
    RECORD(SupportTexts)
};
using SupportLanguages = BXDictionary<std::string, SupportTexts>;

/// The pages that the game opens, such as "Rate it". Messages that players write there are stored as reports.
class SupportPages {
public:
    static constexpr const char* Paths[] = {"/support", "/support/rate", "/support/download"};

    SupportPages(base::Ref<Store> store, base::Ref<Reports> reports, SupportLanguages texts)
        : m_store(std::move(store)), m_reports(std::move(reports)), m_texts(std::move(texts)) {}

    /// Answers a request to a Gateway, on the store's thread.
    Duskel::Async::Task<base::HttpResponse> operator()(const base::HttpRequest& request) const;
    /// Answers a request to a Gateway, on the current thread.
    base::HttpResponse Answer(const base::HttpRequest& request) const;

private:
    base::Ref<Store> m_store;
    base::Ref<Reports> m_reports;
    SupportLanguages m_texts;
};

}
