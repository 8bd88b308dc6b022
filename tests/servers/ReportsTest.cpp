/*
 * Runs the report storage and the support pages against a temporary folder and judges them by what
 * is left on the disk. Most inputs are far larger or more numerous than the storage may keep, so
 * the checks compare folder sizes, search file names and contents, and watch which device IDs
 * change. The names letters.log, crashes and devices, and the player's ID in a crash file's name,
 * are therefore part of what these tests fix. DefaultCrypter is installed at the start of the
 * tests that create commands with CmdDesc::Get.
 */
#include "servers/Reports.h"

#include "TempFolder.h"
#include "base/File.h"
#include "base/Limits.h"
#include "core/utils/DefaultCrypter.h"
#include "servers/program/ServerContent.h"

#include <gmock/gmock.h>

namespace GameServers {
namespace {

// Adds up the lengths of regular files at any depth. Folders themselves count nothing, so many
// empty folders would go unnoticed.
size_t GetFolderSize(const std::string& folder) {
    size_t size = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
        if (file.is_regular_file()) size += file.file_size();
    return size;
}

/// No player can fill the servers' disk, whatever they send and however often.
TEST(Reports, HaveALimitPerPlayer) {
    BX::Core::DefaultCrypter::Install();
    const TempFolder folder;
    const auto reports = base::Make<Reports>(base::Make<Store>(), folder.Path);
    constexpr int32_t Eve = 20'001, Bob = 20'002;
    // Bob's report comes before Eve's 105, so it is the oldest. A limit that deleted the oldest
    // report of any player would remove it first, and the last check would fail.
    reports->StoreCrashReport(*BX::Network::CmdDesc::Get<BX::Analytics::CmdSendCrashLogDesc>(), Bob);

    auto letter = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdProblemReportDesc>();
    // Each letter has 1 MiB, so the 2000 letters would take about 2 GB if they were kept in full.
    letter->Message = std::string(1 << 20, 'x');
    for (int i = 0; i < 2000; ++i) reports->StoreLetter(*letter, Eve);
    // The line break must become a space, so that a letter can't start a new line in the log. The
    // letter also has to arrive although Eve has already sent 2000 others.
    letter->Message = "The door of the smithy\nis closed.";
    reports->StoreLetter(*letter, Eve);
    EXPECT_THAT(base::ReadTextFile(folder.Path + "/letters.log"),
                testing::HasSubstr("The door of the smithy is closed."));

    const auto registerDevice = [&](int device) {
        BX::Analytics::DeviceInfo info;
        // The number stands in front of the filling, so the IDs differ from their first characters
        // on, even if only the start of such a long text is kept.
        info.Engine3dUniqueID = std::to_string(device) + std::string(100'000, 'x');
        return reports->RegisterDevice(std::move(info), Eve)->DeviceID;
    };
    const int32_t first = registerDevice(0);
    EXPECT_EQ(registerDevice(0), first);
    // With device 0 this makes exactly the permitted number, so the next check still finds the
    // first device under its old ID.
    for (int i = 1; i < base::Limits::Devices; ++i) registerDevice(i);
    EXPECT_EQ(registerDevice(0), first);
    // This is one device too many. Device 0 has to go although it was registered again just
    // before: age counts from the first registration, not from the last use.
    const int32_t last = registerDevice(base::Limits::Devices);
    EXPECT_NE(registerDevice(0), first) << "the oldest device must have been deleted";
    // Registering device 0 anew exceeded the limit once more. That must not have cost the newest
    // device its place.
    EXPECT_EQ(registerDevice(base::Limits::Devices), last);

    // The first five reports have 1 MiB each and the other hundred only a few bytes, so both the
    // size and the number of reports are put to the test. The leading number makes each message
    // different.
    for (int i = 0; i < 105; ++i) {
        auto crash = BX::Network::CmdDesc::Get<BX::Analytics::CmdSendCrashLogDesc>();
        crash->Message = std::to_string(i) + std::string(i < 5 ? 1 << 20 : 1, 'x');
        reports->StoreCrashReport(*crash, Eve);
    }
    // The bound of 10 MiB covers letters, devices and crash reports together.
    EXPECT_LT(GetFolderSize(folder.Path), 10 << 20);
    // The spaces around the ID keep it from matching inside a longer number in the path.
    const auto isBobs = [](const auto& file) { return file.path().string().find(" 20002 ") != std::string::npos; };
    EXPECT_TRUE(std::ranges::any_of(std::filesystem::directory_iterator(folder.Path + "/crashes"), isBobs))
        << "Bob's report was deleted because of Eve's";
}

TEST(Reports, AreDeletedWithTheAccount) {
    BX::Core::DefaultCrypter::Install();
    const TempFolder folder;
    const auto reports = base::Make<Reports>(base::Make<Store>(), folder.Path);
    constexpr int32_t Ann = 20'001, Bob = 20'002;
    const auto addDevice = [&](const std::string& device, int32_t player) {
        BX::Analytics::DeviceInfo info;
        info.Engine3dUniqueID = device;
        return std::to_string(reports->RegisterDevice(std::move(info), player)->DeviceID);
    };
    // There are three cases: a device that only Ann used, one that Bob used after her, and one
    // that she used after him. In the last case the device stays Bob's too, but no file may still
    // name Ann.
    const std::string ownDevice = addDevice("hers", Ann), sharedDevice = addDevice("theirs", Ann);
    addDevice("theirs", Bob);
    addDevice("last used by her", Bob);
    addDevice("last used by her", Ann);
    // Bob gets the same kinds of reports as Ann, so a deletion that simply removed everything
    // would fail the check for his text.
    for (const int32_t player : {Ann, Bob}) {
        auto letter = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdProblemReportDesc>();
        letter->Message = "Of " + std::to_string(player);
        reports->StoreLetter(*letter, player);
        reports->StoreCrashReport(*BX::Network::CmdDesc::Get<BX::Analytics::CmdSendCrashLogDesc>(), player);
        reports->HandleRequest("send_player_log",
                               {{"player_id", std::to_string(player)}, {"full_log", letter->Message}});
        const std::string id = std::to_string(player);
        // Each event carries only one of the two parameters, so Ann's events must be found by her
        // name alone and by her ID alone.
        for (const auto& parameter : {base::NamedValue<base::Json>{"user_name", "Name of " + id}, {"user_id", id}})
            reports->StoreEvent("attribution", base::Json::Object{{"time", "2026-12-29T00:31:07Z"},
                                                                  {"name", "registration"},
                                                                  {"parameters", base::Json::Object{parameter}}});
    }
    reports->DeletePlayerData(Ann);
    std::string remainingText;
    // Paths are searched along with the contents, because file names can contain a player's ID
    // too.
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder.Path))
        if (file.is_regular_file()) remainingText += file.path().string() + "\n" + base::ReadTextFile(file) + "\n";
    EXPECT_THAT(remainingText, testing::Not(testing::HasSubstr(std::to_string(Ann))));
    EXPECT_THAT(remainingText, testing::HasSubstr("Of " + std::to_string(Bob)));
    EXPECT_FALSE(std::filesystem::exists(folder.Path + "/devices/" + ownDevice + ".json"));
    EXPECT_TRUE(std::filesystem::exists(folder.Path + "/devices/" + sharedDevice + ".json"));
}

/// The links "Rate it" and "Questions?" lead to these pages.
TEST(SupportPages, UseThePlayersLanguageAndAcceptLetters) {
    const TempFolder folder;
    const auto store = base::Make<Store>();
    const SupportPages pages(store, base::Make<Reports>(store, folder.Path), ServerContent("content/server").Support);
    for (const char* path : SupportPages::Paths) {
        auto request = base::HttpRequest::Get(path);
        request.Headers.Add("Accept-Language", "ru-RU,ru;q=0.9");
        EXPECT_THAT(std::string(pages.Answer(request).Text()), testing::HasSubstr("Отправить"));
        // This request names no language and gets the English answer. In the log, the outer spaces
        // are gone and "\r\n" has become a single space.
        const auto letter = base::HttpRequest::Post(path, {{"letter", " More ships,\r\nplease! "}});
        EXPECT_THAT(std::string(pages.Answer(letter).Text()), testing::HasSubstr("Thank you"));
        EXPECT_THAT(base::ReadTextFile(folder.Path + "/letters.log"),
                    testing::HasSubstr(std::string(path) + ": More ships, please!"));
    }
    // A letter of nothing but spaces counts as empty, so the form appears again.
    EXPECT_THAT(std::string(pages.Answer(base::HttpRequest::Post("/support", {{"letter", " "}})).Text()),
                testing::HasSubstr("<form"));
}

TEST(Reports, HaveATotalLimit) {
    BX::Core::DefaultCrypter::Install();
    const TempFolder folder;
    const auto reports = base::Make<Reports>(base::Make<Store>(), folder.Path);
    const std::string junk(base::Limits::Megabyte, 'x');
    // The crash reports and devices come from a different player in each round, so a limit per
    // player alone would not stop them.
    for (int i = 0; i < 5; ++i) {
        for (const char* action : {"send_player_log", "send_more_message_board"})
            reports->HandleRequest(action, {{"full_log", junk}});
        auto crash = BX::Network::CmdDesc::Get<BX::Analytics::CmdSendCrashLogDesc>();
        crash->Message = std::to_string(i) + junk;
        reports->StoreCrashReport(*crash, i);
        BX::Analytics::DeviceInfo device;
        device.Engine3dUniqueID = std::to_string(i);
        device.OSVersion = junk;
        reports->RegisterDevice(std::move(device), i);
    }
    const std::string line(base::Limits::ReportLine, 'x');
    // 300 rounds with four lines each give 1200 lines of the full permitted length, spread over
    // several kinds of events.
    for (int i = 0; i < 300; ++i) {
        reports->HandleRequest("log_event", {{"event", line}});
        for (const char* service : {"analytics", "attribution", "facebook"})
            reports->StoreEvent(service, base::Json(base::Json::Object{{"name", line}}));
    }
    EXPECT_GT(GetFolderSize(folder.Path), 10 << 20) << "too few reports are kept";
    EXPECT_LT(GetFolderSize(folder.Path), 20 << 20);
}

}
}
