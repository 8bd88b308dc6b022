#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <string>

/// What strangers may cost others: how much they may send, write and keep, how often, and for how long. The servers
/// hold everybody to it, and the game doesn't begin what they would refuse. Behind each limit stands what it is for,
/// and what an honest player needs of it.
///
/// Sizes are in bytes. Lengths that players know, as that of a name, are rules of the game: see GeneralSettings.
namespace base::Limits {

inline constexpr size_t Kilobyte = 1 << 10, Megabyte = 1 << 20;

// ---- Connections to a server. When they are too many, the oldest gives way.

inline constexpr size_t Callers = 200;                     ///< that ask the web, or are about to
inline constexpr std::chrono::seconds CallersPatience{60}; ///< to begin a question, to end it, to get the answer
inline constexpr size_t CallersMemory = 128 * Megabyte;    ///< for their questions and answers; a saga has 5
inline constexpr int32_t CallsAtOnce = 60;                 ///< from one address of another machine; a game makes 10
inline constexpr std::chrono::milliseconds CallPause{100}; ///< for each call beyond those
inline constexpr size_t Strangers = 50;                    ///< that nobody has let in yet
inline constexpr std::chrono::seconds StrangersPatience{60};
inline constexpr size_t StrangersInBattle = 16;
inline constexpr std::chrono::hours LoginPatience{12}; ///< players may sit before it for long

// ---- Questions to the web

inline constexpr size_t QuestionHead = 16 * Kilobyte;
inline constexpr size_t Question = 64 * Kilobyte;   ///< the longest are events, with 2
inline constexpr size_t Log = 5 * Megabyte;         ///< of a run of the game; of a longer one the service only hears
inline constexpr size_t LogQuestion = 8 * Megabyte; ///< one with a log, in Base64

// ---- Messages

inline constexpr size_t Message = 64 * Megabyte;  ///< to a client: the replay of a battle is the longest
inline constexpr size_t Greeting = 64 * Kilobyte; ///< to a server that lets players in, or finds them a battle
inline constexpr size_t CrashReport = 4 * Megabyte;
inline constexpr size_t Deed = CrashReport + Greeting; ///< to the host of the village, who gets those reports too
inline constexpr int32_t MessagesPerSecond = 300;      ///< of one client; a battle has some 60
inline constexpr int32_t MessagesAtOnce = 3000;        ///< a network that was stuck for some seconds brings them

// What costs a server as much as so many messages.
inline constexpr int32_t PasswordCost = 300; ///< checked or chosen: it is hashed, and others who log in wait
inline constexpr int32_t VillageCost = 100;  ///< all of it, which the game wants when it starts, and starts anew
inline constexpr int32_t IdentityCost = 20;  ///< at another service, which has work with it too
inline constexpr int32_t MailCost = 100;     ///< its readers' games keep it

// ---- Passwords that strangers try. Devices that the account knows wait for nobody.

inline constexpr int32_t GuessesAtOnce = 5; ///< for one account
inline constexpr std::chrono::seconds GuessPause{1};

// ---- Battles

inline constexpr float BattleReach = 10'000; ///< how far from its middle a player may point; an arena has 500

// ---- Texts of players

inline constexpr size_t ChatText = 500; ///< 160 letters
inline constexpr int32_t ChatTextsAtOnce = 10;
inline constexpr std::chrono::milliseconds ChatPause{500}; ///< for each text beyond those; no hand writes faster
inline constexpr size_t Mail = 5000;                       ///< subject and text
inline constexpr int32_t MailReaders = 100;
inline constexpr size_t ClanText = 1000;  ///< 200 letters, which greet newcomers, or ask to be taken
inline constexpr size_t Letter = 2000;    ///< 500 letters to those who run the servers
inline constexpr size_t Language = 50;    ///< its name
inline constexpr size_t DeviceName = 200; ///< which the engine makes, with 40

// ---- What is kept of one player

inline constexpr int32_t Devices = 20;
inline constexpr size_t Logins = 100; ///< his tokens; a game takes one at its start, and one an hour
inline constexpr int32_t MailsInBox = 100, MailsOfOne = 20;

// ---- Reports: the oldest give way, so that all together take 20 MB

inline constexpr size_t ReportFiles = 100; ///< in each of 4 folders
inline constexpr size_t ReportFolder = 5 * Megabyte / 2;
inline constexpr size_t ReportFile = Megabyte;          ///< and of each of 5 lists, the last one and the one before
inline constexpr size_t ReportedDevice = 16 * Kilobyte; ///< which takes 3
inline constexpr size_t ReportLine = 8 * Kilobyte;
inline constexpr size_t PushDevices = 1000;

// ---- Pictures that players have elsewhere

inline constexpr size_t PictureUrl = 1000;
inline constexpr size_t PictureFile = 4 * Megabyte;
inline constexpr int32_t PictureSide = 2048; ///< in pixels; a larger one isn't shown
inline constexpr int32_t PortraitSide = 256; ///< of what is kept of it: screens show no larger ones

// ---- Content that the game downloads

inline constexpr uint32_t ArchiveFiles = 10'000;         ///< the game itself has 2,000 templates
inline constexpr int64_t ArchiveMemory = 512 * Megabyte; ///< for what is made of its files; all pictures take less
inline constexpr int32_t TemplateObjects = 5'000;        ///< with those of the templates in it; the village has 1,600
inline constexpr int32_t TemplateDepth = 100;            ///< 18
inline constexpr size_t ObjectComponents = 50;           ///< 6

/// As much of a text as fits, in whole characters.
std::string Shortened(std::string text, size_t size);

}
