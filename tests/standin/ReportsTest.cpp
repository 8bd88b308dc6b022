#include "standin/Reports.h"

#include "TempFolder.h"
#include "base/File.h"
#include "base/Limits.h"
#include "core/utils/DefaultCrypter.h"

#include <gmock/gmock.h>

namespace StandIn {
namespace {

/// Whatever he sends, and however often.
TEST(Reports, LeaveOnePlayerALittleRoom) {
    BX::Core::DefaultCrypter::Install();
    const TempFolder folder;
    const auto reports = base::Make<Reports>(base::Make<Store>(), folder.Path);
    constexpr int32_t Eve = 20'001;
    reports->TakeCrash(*BX::Network::CmdDesc::Get<BX::Analytics::CmdSendCrashLogDesc>(), 20'002);

    auto letter = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdProblemReportDesc>();
    letter->Message = std::string(1 << 20, 'x');
    for (int i = 0; i < 2000; ++i) reports->TakeLetter(*letter, Eve);
    letter->Message = "The door of the smithy\nis closed.";
    reports->TakeLetter(*letter, Eve);
    EXPECT_THAT(base::ReadTextFile(folder.Path + "/letters.log"),
                testing::HasSubstr("The door of the smithy is closed."));

    const auto numberOf = [&](int device) {
        BX::Analytics::DeviceInfo info;
        info.Engine3dUniqueID = std::to_string(device) + std::string(100'000, 'x');
        return reports->TakeDevice(std::move(info), Eve)->DeviceID;
    };
    const int32_t first = numberOf(0);
    EXPECT_EQ(numberOf(0), first);
    for (int i = 1; i < base::Limits::Devices; ++i) numberOf(i);
    EXPECT_EQ(numberOf(0), first);
    const int32_t last = numberOf(base::Limits::Devices);
    EXPECT_NE(numberOf(0), first) << "it had to give way";
    EXPECT_EQ(numberOf(base::Limits::Devices), last);

    size_t size = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder.Path))
        if (file.is_regular_file()) size += file.file_size();
    EXPECT_LT(size, 10 << 20);
    EXPECT_FALSE(std::filesystem::is_empty(folder.Path + "/crashes")) << "what others have sent stays";
}

}
}
