#pragma once

#include "base/Guid.h"
#include "base/HttpMessage.h"
#include "engine/routine/Routine.h"
#include "game/data/web/Answer.h"

#include <functional>

/// The support service: it hears of first starts, of errors that players were told and of how far new players get,
/// takes logs, and says whether it wants any. Requests go out one by one, are tried again, and hold up nobody. None
/// leaves before the player has accepted that data does. Main thread only.
struct HTTPUtils {
    /// Lets the game tell the service of errors and of new players.
    static void Install();
    /// Where the services are. The client sets it, who knows better than the profile where those of this machine
    /// listen.
    static std::string (*Gateway)(std::string_view path);
    /// False while those of this machine are still starting.
    static bool (*IsGatewayOpen)();
    static std::string ServiceServerUrl() { return Gateway("support/service"); }

    /// The error is empty when the service has answered.
    using Finished = std::function<void(const std::string& error, const std::string& answer)>;
    /// With the error, or the answer and no error.
    using Answered = std::function<void(const std::exception_ptr& error, const HTTP::Answer& answer)>;

    // ---- What it can be told and asked

    static void FirstRunAsync(std::function<void(bool isSent)> callback);
    static void LogEventAsync(const std::string& eventName, Answered callback = {});
    static void LogNewPlayerEventAsync(const std::string& eventName) { LogEventAsync("newplayer_" + eventName); }
    /// Gives the number under which the service has noted it, or none.
    static void SendAcceptPrivacyPolicyAsync(std::function<void(std::optional<base::Guid> eventId)> callback);
    static void GetLogParametersAsync(Answered callback);
    static void SendDownloadUpdateStartToServerAsync();
    static void SendErrorDataAsync(const std::string& messageType, const std::string& message,
                                   const std::string& fullMessage);
    /// Is tried once.
    static void SendLogToServerAsync(const std::string& logType, const std::string& log, Answered callback);

    // ---- How

    struct Attempts {
        int32_t Count = 3;
        double Pause = 1; ///< seconds of game time
    };
    /// Sends a form, or asks without one. The name is for the log.
    static engine::RoutineHandle DoWebRequest(std::string url, std::optional<base::HttpForm> form,
                                              std::string requestName, Attempts attempts, Finished callback);
    static engine::Routine<> DoWebRequestEnumerator(std::string url, std::optional<base::HttpForm> form,
                                                    std::string requestName, Attempts attempts, Finished callback);
    /// Throws base::Exception when there is no answer.
    static void CheckError(const base::HttpResponse& response);
    /// What each form tells of device, player and server.
    static base::HttpForm GetDebugInfo();

    // ---- Addresses for players

    static bool OpenURL(const std::string& url);
    /// Where players ask for help.
    static std::string SupportUrl() { return Gateway("support"); }
    static std::string SocialServerUrl();
    /// The picture that a player shares with his new level.
    static const std::string& SocialFacebookShareLevelUpImageUrl();
};
