#pragma once

#include "base/Guid.h"
#include "base/HttpMessage.h"
#include "engine/routine/Routine.h"
#include "game/data/web/Answer.h"

#include <functional>

/// The support service: receives reports about first starts, errors shown to players and the progress of new players,
/// accepts logs, and decides which logs it wants. Requests run in the background, and are retried. Nothing is sent
/// before the player has accepted the privacy policy. Main thread only.
struct HTTPUtils {
    /// Registers the service as IErrorReports and INewPlayerLog.
    static void Install();
    /// Returns the address of a service. The client replaces this function, because it knows the ports of local servers
    /// better than the profile does.
    static std::string (*Gateway)(std::string_view path);
    /// False while the local servers are starting.
    static bool (*IsGatewayOpen)();
    static std::string ServiceServerUrl() { return Gateway("support/service"); }

    /// The error is empty if the request succeeded.
    using Finished = std::function<void(const std::string& error, const std::string& answer)>;
    /// Gets either an error or the response.
    using AnswerCallback = std::function<void(const std::exception_ptr& error, const HTTP::Answer& answer)>;

    // ---- Requests to the support service

    static void FirstRunAsync(std::function<void(bool isSent)> callback);
    static void LogEventAsync(const std::string& eventName, AnswerCallback callback = {});
    static void LogNewPlayerEventAsync(const std::string& eventName) { LogEventAsync("newplayer_" + eventName); }
    /// Passes the ID of the event that the service has recorded, or nullopt.
    static void SendAcceptPrivacyPolicyAsync(std::function<void(std::optional<base::Guid> eventId)> callback);
    static void GetLogParametersAsync(AnswerCallback callback);
    static void SendDownloadUpdateStartToServerAsync();
    static void SendErrorDataAsync(const std::string& messageType, const std::string& message,
                                   const std::string& fullMessage);
    /// Isn't retried.
    static void SendLogToServerAsync(const std::string& logType, const std::string& log, AnswerCallback callback);

    // ---- General requests

    struct Attempts {
        int32_t Count = 3;
        double Pause = 1; ///< in seconds of game time
    };
    /// Posts the form, or sends a GET request if there is none. The name is used in the log.
    static engine::RoutineHandle DoWebRequest(std::string url, std::optional<base::HttpForm> form,
                                              std::string requestName, Attempts attempts, Finished callback);
    static engine::Routine<> DoWebRequestEnumerator(std::string url, std::optional<base::HttpForm> form,
                                                    std::string requestName, Attempts attempts, Finished callback);
    /// Throws base::Exception if there is no response or its code is 400 or above.
    static void CheckError(const base::HttpResponse& response);
    /// Information about the device, the player and the server. Part of each request to the support service.
    static base::HttpForm GetDebugInfo();

    // ---- Links for players

    static bool OpenURL(const std::string& url);
    /// The page where players get help.
    static std::string SupportUrl() { return Gateway("support"); }
    static std::string SocialServerUrl();
    /// The picture for sharing a new level.
    static const std::string& SocialFacebookShareLevelUpImageUrl();
};
