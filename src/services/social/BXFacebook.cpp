/*
 * Reads the profile, friends and tokens through the account's Session, and shows dialogs as pages
 * in the browser. The request methods return tasks that log and rethrow errors, whereas the
 * dialogs run unattended and report through events. ShowDialog turns what a page sends back into
 * one JSON object, which BeginShare and BeginGameRequest then interpret. Analytics events go to
 * the EventOutbox and the deferred link comes from ExternalServices, so neither uses the session.
 */
#include "services/social/BXFacebook.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "core/collections/IDictionaryExtensions.h"
#include "logging/AotLog.h"
#include "services/analytics/EventOutbox.h"
#include "services/support/ExternalServices.h"

using Aldermoor::Logging::AotLog;
using base::HttpForm;
using base::HttpRequest;
using base::Json;
using BX::Core::IDictionaryExtensions;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;

// The path is taken by value, as are the parameters of the other coroutines here, because a
// coroutine can outlive the variables of its caller.
Task<Json> BXFacebook::Graph(std::string path) {
    try {
        co_return co_await Session->RequestAsync(HttpRequest::Get("graph/" + path));
    } catch (const SocialNetworkException& refusal) {
        // Only refusals by the service get this prefix; other errors pass through unchanged. A
        // refusal "X" of the profile request is finally logged as "Exception: Error is X".
        throw base::Exception(std::string("Error is ") + refusal.what());
    }
}

// ---- Requests

/// Logs the error and throws it.
[[noreturn]] static void LogAndThrow(const char* what, const char* error) {
    // As this function never returns, the coroutines that call it need no co_return after their
    // catch blocks.
    AotLog::Error("{What}{Error}", what, error);
    throw base::Exception(std::string(what) + error);
}

Task<BXFacebook::PlayerInfo> BXFacebook::RequestPlayerInfo() {
    try {
        const Json me = co_await Graph("me?fields=id,name,picture.width(128).height(128)");
        using D = IDictionaryExtensions;
        // The picture is nested two levels deep: {"picture": {"data": {"url": ...}}}.
        const Json& picture = D::GetDictionary(D::GetDictionary(me, "picture"), "data");
        // A silhouette is the service's placeholder picture. Its address is replaced by an empty
        // text, which PlayerInfo defines as "no custom picture".
        co_return PlayerInfo{.ID = base::ToText(D::GetULong(me, "id")),
                             .Name = D::GetString(me, "name"),
                             .AvatarURI = D::GetBool(picture, "is_silhouette") ? "" : D::GetString(picture, "url")};
    } catch (const base::Exception& error) {
        LogAndThrow("Exception: ", error.what());
    }
}

Task<BXList<uint64_t>> BXFacebook::RequestFriendsIDs() {
    try {
        const Json answer = co_await Graph("me/friends?fields=id");
        BXList<uint64_t> ids;
        for (const Json& person : IDictionaryExtensions::GetList(answer, "data"))
            ids.Add(IDictionaryExtensions::GetULong(person, "id"));
        co_return ids;
    } catch (const base::Exception& error) {
        LogAndThrow("RequestFriendsIDs. Exception ", error.what());
    }
}

Task<BXFacebook::LongLivedToken> BXFacebook::ExtendAccessToken(std::string appID, std::string appSecret) {
    // The session's current token is exchanged for the new one. The result is only returned: the
    // session goes on using the old token.
    const HttpForm request{{"client_id", appID},
                           {"client_secret", appSecret},
                           {"grant_type", "fb_exchange_token"},
                           {"fb_exchange_token", AccessToken()}};
    try {
        // Calls the session directly instead of Graph, which would turn refusals into plain
        // exceptions. This way the handlers below can log them with a different text than other
        // errors.
        const Json answer =
            co_await Session->RequestAsync(HttpRequest::Get("graph/oauth/access_token?" + base::ToText(request)));
        LongLivedToken token{.Token = IDictionaryExtensions::GetString(answer, "access_token")};
        // The service sends a duration in seconds, so the end depends on the device's clock: 3600
        // received at 10:00 UTC gives 11:00 UTC.
        token.Expires = base::Clock::Device().UtcNow() +
                        base::TimeSpan::FromSeconds(IDictionaryExtensions::GetInt(answer, "expires_in"));
        // The text is fixed, so it contains an old name.
        if (token.Token.empty()) throw base::InvalidOperationException("m_token.Length == 0");
        co_return token;
    } catch (const SocialNetworkException& refusal) {
        LogAndThrow("OnExtendAccessToken ", refusal.what());
    } catch (const base::Exception& error) {
        LogAndThrow("OnExtendAccessToken ex ", error.what());
    }
}

// ---- Dialogs

/// Returns the parameters that the page sends back. If the player cancels, they include "cancelled".
static Task<Json> ShowDialog(std::string name, HttpForm fields) {
    Json result = Json::Object();
    try {
        for (const auto& [key, value] : co_await BrowserSignIn::ShowPageAsync("facebook", "dialog/" + name, fields))
            result.Set(key, value);
    } catch (const SignInException& error) {
        // Compares the text, as the exception has the same type for cancelling and for real
        // failures. The latter go on to the caller, which reports them with its failure event.
        if (std::string_view(error.what()) != BrowserSignIn::Canceled) throw;
        result.Set("cancelled", true);
    }
    // The player can also refuse on the page itself, which then sends back "access_denied". Both
    // ways of cancelling end in the same "cancelled" entry, so callers need to check only that.
    const std::string error = result["error"].Get<std::string>();
    if (error == "access_denied")
        result.Set("cancelled", true);
    else if (!error.empty())
        throw base::Exception(error);
    co_return result;
}

void BXFacebook::ShowShareDialog(const std::string& title, const std::string& description, const std::string& imageURL,
                                 const std::string& contentURL) {
    BeginShare({{"title", title}, {"description", description}, {"picture", imageURL}, {"href", contentURL}});
    EventShareDialogShown.SafeInvoke(contentURL);
}

FireAndForget BXFacebook::BeginShare(HttpForm fields) {
    std::string error;
    bool isCancelled = false;
    try {
        const Json result = co_await ShowDialog("share", std::move(fields));
        isCancelled = IDictionaryExtensions::GetBoolTry(result, "cancelled").value_or(false);
    } catch (const base::Exception&) {
        error = base::ErrorMessage(std::current_exception());
    }
    // The events are raised outside the try block, so an exception from a handler isn't mistaken
    // for a failed dialog. A cancelled share counts as succeeded, with true as the argument.
    if (error.empty())
        EventShareDialogSucceeded.SafeInvoke(isCancelled);
    else
        EventShareDialogFailed.SafeInvoke(error);
}

void BXFacebook::ShowGameRequestDialog(const std::string& title, const std::string& message, bool onlyAppNonUsers) {
    // The service limits the number of bytes. In UTF-8, each UTF-16 unit takes up to three.
    const auto truncate = [](const std::string& text, size_t bytes, size_t units) {
        // Shorter texts stay whole. Others are cut by units, so that the worst case still fits: 16
        // units take up to 48 bytes of the title's 50, and 85 units up to 255 bytes of the
        // message. The cut can split a surrogate pair, such as an emoji, hence the conversion back
        // to valid UTF-8.
        return text.size() < bytes ? text : base::ToValidUtf8(base::Utf16Substring(text, 0, units));
    };
    HttpForm fields{{"title", truncate(title, 50, 16)}, {"message", truncate(message, 255, 85)}};
    if (onlyAppNonUsers) fields.emplace_back("filters", "app_non_users");
    BeginGameRequest(std::move(fields));
}

FireAndForget BXFacebook::BeginGameRequest(HttpForm fields) {
    Json result;
    std::string error;
    try {
        result = co_await ShowDialog("apprequests", std::move(fields));
    } catch (const base::Exception&) {
        error = base::ErrorMessage(std::current_exception());
    }
    if (!error.empty()) {
        EventGameDialogFailed.SafeInvoke(error);
        co_return;
    }
    // Cancelling also leads here, since ShowDialog doesn't throw then. If the result is just
    // {"cancelled":true}, NotifyFriendsInvited finds no IDs and raises no event, while the event
    // below still passes the JSON. Its handlers must look for "cancelled" themselves.
    NotifyFriendsInvited(result);
    EventGameDialogSucceeded.SafeInvoke(result.ToString());
}

// Handles its own errors, so that BeginGameRequest still raises EventGameDialogSucceeded if the
// IDs can't be read.
void BXFacebook::NotifyFriendsInvited(const Json& result) {
    try {
        const uint64_t request = IDictionaryExtensions::GetULong(result, "request");
        BXList<uint64_t> friends;
        const Json& to = result["to"]; // either a text, in which commas separate the IDs, or a list of IDs
        // One of the two loops does the work, depending on the form of "to". The text "12,34,"
        // gives 12 and 34, because empty parts are removed, and so does the list ["12","34"].
        const std::string text = to.Get<std::string>();
        for (const std::string_view id : base::Split(text, ",", base::EmptyParts::Remove))
            friends.Add(base::Parse<uint64_t>(id));
        for (const Json& id : to.Items()) friends.Add(base::Parse<uint64_t>(id.Get<std::string>()));
        // Caught just below, so an empty list is logged and raises no event.
        if (friends.empty()) throw base::Exception("Empty Friend List in game dialog response!");
        EventGameDialogAppRequestSucceeded.SafeInvoke(base::ToText(request), friends);
    } catch (const base::Exception& error) {
        AotLog::Error("BX.Facebook: Failed to parse game dialog success response! {Result} Exception: {Error}",
                      result.ToString(), error.what());
    }
}

// ---- Interfaces

void BXFacebook::LogEvent(const std::string& name, std::optional<float> valueToSum, const EventParams& params) {
    Json event = EventOutbox::Describe(name, params);
    // A value of 0 is sent, whereas nullopt leaves out the field.
    if (valueToSum) event.Set("value_to_sum", *valueToSum);
    EventOutbox::Instance().Add("facebook", std::move(event));
}

/// The service remembers links that were followed on this machine before the game was installed.
FireAndForget BXFacebook::BeginFetchLink(Handler<const Link&> onLink) {
    const auto answer = co_await ExternalServices::RequestAsync(
        "facebook",
        HttpRequest::Get("applink?" + base::ToText({{"client_id", ExternalServices::Find("facebook").Id}})));
    // Stays empty if the code isn't 200 or the text isn't valid JSON. The handler is called in
    // these cases too, so an empty link tells it that there is none.
    Link link;
    if (answer.Code == 200) try {
            const Json json = Json::Parse(answer.Text());
            link = {json["applink_url"].Get<std::string>(), json["target_url"].Get<std::string>(), json.ToString()};
        } catch (const base::JsonException&) { // no link then
        }
    onLink.SafeInvoke(link);
}
