#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <string>

/// Limits against abuse: how much clients may send, write and store, how often, and for how long. The servers enforce
/// them, and the game doesn't send what they would reject. The last two groups protect the game from harmful downloads.
/// The comment after each limit says what it applies to, and what a normal player needs.
///
/// Sizes are in bytes. Lengths that players see, such as the length of a name, are game rules: see GeneralSettings.
namespace base::Limits {

inline constexpr size_t Kilobyte = 1 << 10, Megabyte = 1 << 20;

// ---- Connections to a server. If too many are open, the oldest is closed. New ones that come too fast are refused.

inline constexpr size_t HttpClients = 200;                   ///< open HTTP connections
inline constexpr std::chrono::seconds HttpClientTimeout{60}; ///< for a request's head, its body and its response, each
inline constexpr size_t HttpClientMemory = 128 * Megabyte;   ///< of all requests and responses; a comic needs 5 MB
inline constexpr int32_t ConnectionBurst = 60;               ///< from one address of another machine; the game opens 10
inline constexpr std::chrono::milliseconds ConnectionInterval{100}; ///< between further connections after a burst
inline constexpr size_t MaxPendingConnections = 50;                 ///< connections that haven't logged in yet
inline constexpr std::chrono::seconds PendingConnectionTimeout{60}; ///< for logging in, except on the login screen
inline constexpr size_t MaxPendingBattleConnections = 16;
inline constexpr std::chrono::hours LoginTimeout{12}; ///< on the login screen, which players may leave open

// ---- HTTP requests

inline constexpr size_t RequestHead = 16 * Kilobyte;
inline constexpr size_t Request = 64 * Kilobyte;   ///< the longest are analytics events, with 2 KB
inline constexpr size_t Log = 5 * Megabyte;        ///< of one run of the game; if it is longer, only its size is sent
inline constexpr size_t LogRequest = 8 * Megabyte; ///< a request with a log, in Base64

// ---- Messages

inline constexpr size_t Message = 64 * Megabyte;      ///< to a client; the longest is the replay of a battle
inline constexpr size_t LoginMessage = 64 * Kilobyte; ///< to the servers for logging in and finding a battle
inline constexpr size_t CrashReport = 4 * Megabyte;
/// To the village host, which also receives crash reports.
inline constexpr size_t VillageMessage = CrashReport + LoginMessage;
inline constexpr int32_t MessagesPerSecond = 300; ///< from one client; a battle needs about 60
inline constexpr int32_t MessageBurst = 3000;     ///< these arrive at once after the network was stuck for some seconds

// Requests that count as this many messages, because of what they cost the server.
inline constexpr int32_t PasswordCost = 300; ///< to check or set one: hashing it delays other logins
inline constexpr int32_t VillageCost = 100;  ///< to load all of it, as the game does when it starts or restarts
inline constexpr int32_t IdentityCost = 20;  ///< to verify one, which also takes time at another service
inline constexpr int32_t MailCost = 100;     ///< to send one, which the server stores for each recipient

// ---- Password attempts from unknown devices. Devices that the account knows never have to wait.

inline constexpr int32_t PasswordAttemptBurst = 5; ///< for one account
inline constexpr std::chrono::seconds PasswordAttemptInterval{1};

// ---- Battles

/// How far from the centre of an arena a player may point. Arenas are 100 metres wide.
inline constexpr float MaxBattleCoordinate = 10'000;

// ---- Text written by players

inline constexpr size_t ChatText = 500; ///< 160 characters
inline constexpr int32_t ChatBurst = 10;
inline constexpr std::chrono::milliseconds ChatInterval{500}; ///< after a burst; typing a message takes longer
inline constexpr size_t Mail = 5000;                          ///< subject and text
inline constexpr int32_t MailRecipients = 100;
inline constexpr size_t ClanText = 1000;      ///< 200 characters, to welcome new members or to ask to join
inline constexpr size_t ProblemReport = 2000; ///< 500 characters, to the operators of the servers
inline constexpr size_t Language = 50;        ///< its name; also for the country of a clan
inline constexpr size_t DeviceName = 200;     ///< the engine generates names of 40 bytes

// ---- Data stored for each player

inline constexpr int32_t Devices = 20;
inline constexpr size_t Logins = 100; ///< tokens; the game gets one when it starts, and one every hour
inline constexpr int32_t MailsInBox = 100, MailsFromSender = 20;

// ---- Reports. The oldest are deleted, so that all of them together take at most 20 MB.

inline constexpr size_t ReportFiles = 100; ///< in each of 4 folders
inline constexpr size_t ReportFolder = 5 * Megabyte / 2;
inline constexpr size_t ReportFile = Megabyte;          ///< also for each of the 5 logs, which keep one previous file
inline constexpr size_t ReportedDevice = 16 * Kilobyte; ///< a normal one takes 3 KB
inline constexpr size_t ReportLine = 8 * Kilobyte;

// ---- Push notifications

inline constexpr size_t PushDevices = 1000; ///< registered devices of all players

// ---- Avatars that are hosted elsewhere

inline constexpr size_t PictureUrl = 1000;
inline constexpr size_t PictureFile = 4 * Megabyte;
inline constexpr int32_t PictureSide = 2048; ///< in pixels; larger pictures aren't shown
inline constexpr int32_t PortraitSide = 256; ///< of the copy that is kept; screens show nothing larger

// ---- Content that the game downloads

inline constexpr uint32_t ArchiveFiles = 10'000;         ///< the game itself has 2,000 templates
inline constexpr int64_t ArchiveMemory = 512 * Megabyte; ///< for its loaded content; all the game's pictures take less
inline constexpr int32_t TemplateObjects = 5'000;        ///< including nested templates; the village has 1,600
inline constexpr int32_t TemplateDepth = 100;            ///< the game needs 18
inline constexpr size_t ObjectComponents = 50;           ///< the game needs 6

/// Truncates the text to at most `size` bytes, without cutting a character.
std::string Truncate(std::string text, size_t size);

}
