/*
 * Calls methods of the VK service through Session and converts the answers to C++ types. Call is
 * the common path for reading and inviting: it adds the version, unwraps and parses the answer,
 * and leaves errors to Fail, which logs them and throws only SocialNetworkException. Posting on
 * the wall bypasses Call, because it reports its result with events instead of exceptions.
 */
#include "services/social/BXVK.h"

#include "base/Base64.h"
#include "base/Describe.h"
#include "base/RecordJson.h"
#include "logging/AotLog.h"

using Aldermoor::Logging::AotLog;
using base::Format;
using base::HttpForm;
using base::HttpRequest;
using base::Json;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;

DESCRIBE(VkUserEntry, Named(Id, "id"), Named(FirstName, "first_name"), Named(LastName, "last_name"),
         Named(Photo200, "photo_200"), Named(Photo100, "photo_100"))

static constexpr const char* VkVersion = "&v=5.50"; // appended to methods, which already contain a "?"

/// Errors that the service didn't report itself get the code "9999".
[[noreturn]] static void Fail(const char* complaint, const base::Exception& error) {
    AotLog::Error("{Complaint}{Error}", complaint, error.what());
    // Thrown again with its own type, so the caller still sees the code that the service gave.
    if (const auto* const refusal = dynamic_cast<const SocialNetworkException*>(&error)) throw *refusal;
    throw SocialNetworkException("9999", std::string("Exception ") + error.what());
}

/// Returns the "response" field, or its "items".
template <class T> Task<T> BXVK::Call(std::string method, const char* complaint) const {
    try {
        // "friends.get?" becomes "method/friends.get?&v=5.50", so each method passed in must
        // already contain the "?".
        const Json answer = co_await Session->RequestAsync(HttpRequest::Get("method/" + method + VkVersion));
        // Lists come in two forms: {"response":[...]} is used as it is, while
        // {"response":{"count":2,"items":[5,6]}} is reduced to [5,6].
        const Json &response = answer["response"], &items = response["items"];
        co_return base::FromJson<T>((items.IsNull() ? response : items).ToString());
    } catch (const base::Exception& error) {
        Fail(complaint, error);
    }
}

Task<bool> BXVK::IsUserValid(std::string userID) {
    // Without a valid session, the answer is false and CurPlayerInfo stays as it was.
    if (!co_await CheckSessionAsync()) co_return false;
    // Cleared before the request, so that a failure or a different user leaves the player logged
    // out. This raises no logout event, and the session keeps its token.
    CurPlayerInfo.reset();
    try {
        const PlayerInfo player = co_await RequestPlayerInfo();
        if (player.ID == userID) CurPlayerInfo = player;
    } catch (const base::Exception&) {
    }
    co_return IsLoggedIn();
}

Task<BXVK::PlayerInfo> BXVK::RequestPlayerInfo() {
    const auto users =
        co_await Call<BXList<VkUserEntry>>("users.get?fields=photo_100,photo_200", "RequestPlayerInfo Error. ");
    // The request names no user, so the service returns the owner of the token. An empty list must
    // be caught here, before the first entry is read.
    if (users.empty()) throw SocialNetworkException("9999", "Exception the token is unknown");
    const VkUserEntry& user = users[0];
    // The larger picture is preferred; if its address is empty, the smaller one is used.
    co_return PlayerInfo{.ID = base::ToText(user.Id),
                         .Name = user.FirstName + " " + user.LastName,
                         .AvatarURI = user.Photo200.empty() ? user.Photo100 : user.Photo200};
}

Task<BXList<int64_t>> BXVK::RequestFriendsIDs() {
    // Not a coroutine itself, it just hands on the task of Call. The complaint is passed as a
    // pointer, so it must outlive the request, as a literal does.
    return Call<BXList<int64_t>>("friends.get?", "RequestFriendsIDs. Exception ");
}

Task<BXList<VkUserEntry>> BXVK::RequestFriendsForInvite(int32_t count, int32_t offset) {
    std::string method =
        Format("apps.getFriendsList?type={0}&extended=1&fields=photo_100,photo_200&offset={1}", InviteType(), offset);
    // A negative count is treated like 0: the parameter is left out.
    if (count > 0) method += "&count=" + base::ToText(count);
    return Call<BXList<VkUserEntry>>(std::move(method), "RequestFriendsForInvite. Exception ");
}

Task<> BXVK::SendRequestInvite(int64_t userID, std::string text, std::string name) {
    // The number in the answer is parsed but not used. The event below is reached only if Call
    // didn't throw.
    co_await Call<int64_t>(Format("apps.sendRequest?type={0}&user_id={1}&", InviteType(), userID) +
                               base::ToText(HttpForm{{"name", name}, {"text", text}}),
                           "SendRequestInvite Error. ");
    EventInviteSucceded.SafeInvoke(userID);
}

void BXVK::ShowShareDialog(const std::string& title, const std::string&, const std::string&,
                           const std::string& contentURL, const base::Bytes& image) {
    HttpForm form{{"message", title}, {"attachments", contentURL}};
    if (!image.empty()) form.emplace_back("result_screen.png", base::ToBase64(image));
    // Raised before the request starts, so handlers get it before the success or failure event. No
    // dialog opens: the post is sent directly.
    EventShareDialogShown.SafeInvoke();
    BeginPost(std::move(form));
}

FireAndForget BXVK::BeginPost(HttpForm form) {
    std::string error;
    try {
        co_await Session->RequestAsync(HttpRequest::Post(std::string("method/wall.post?") + VkVersion, form));
    } catch (const base::Exception&) {
        // Keeps the text for the event, which is raised after the try block so that exceptions
        // from its handlers don't count as a failed post.
        error = "Error is " + base::ErrorMessage(std::current_exception());
    }
    if (error.empty())
        EventShareDialogSucceeded.SafeInvoke();
    else
        EventShareDialogFailed.SafeInvoke(error);
}
