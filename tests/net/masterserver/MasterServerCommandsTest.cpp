/*
 * Pins down the type IDs of the master server's commands and the bytes of the commands, of
 * HostInfo and of IP addresses. Both sides must agree on these, so a changed number, field order
 * or length breaks the exchange with a peer that still uses the old ones.
 */
#include "net/masterserver/MasterServerCommands.h"

#include "base/BinaryReader.h"
#include "base/Hex.h"
#include "base/RecordType.h"

#include <gmock/gmock.h>

namespace BX::MasterServer::test {
namespace {

using Network::IpAddress;

std::string HexOf(const auto& record) {
    base::BinaryWriter writer;
    writer.Write(record);
    return base::ToHex(writer.Written());
}

TEST(MasterServerCommands, AreNumberedAlphabeticallyExceptForTheFirst) {
    const auto name = [](int32_t typeId) {
        return Network::NetMessageModule::MayGetNetMessageTypeInfo(typeId)->Type.Name();
    };
    // CmdConnectToMasterServerDesc has 50001, although it would sort before this name, as "T"
    // comes before "e" in byte order. From 50001 on, the names ascend.
    EXPECT_EQ(name(50000), "BX.MasterServer.CmdConnectedToMasterServerDesc");
    for (int32_t typeId = 50002; typeId <= 50008; ++typeId) EXPECT_LT(name(typeId - 1), name(typeId));
}

TEST(MasterServerCommands, HaveTheExpectedBytes) {
    const auto find = Network::CmdDesc::Get<CmdFindGameDesc>();
    find->MpuID = 42;
    find->MpuToken = "abc";
    find->GameType = 0;
    // The two integers come first, then the token behind one byte with its length.
    EXPECT_EQ(HexOf(*find), "2a000000"
                            "00000000"
                            "03616263");
    EXPECT_THAT(find->ToString("json"), testing::Not(testing::HasSubstr("abc"))) << "the token is secret";

    const auto connected = Network::CmdDesc::Get<CmdConnectedToMasterServerDesc>();
    connected->ServerProtocolVersion = 760;
    connected->Result = CmdConnectedToMasterServerDesc::ResultType::NeedUpdate;
    // 760 is 0x02f8, so its four bytes are f8020000. The result takes a single byte.
    EXPECT_EQ(HexOf(*connected), "f802000001");
}

TEST(HostInfo, HasADomainNameOrAnAddress) {
    HostInfo host;
    host.Id = base::Guid::Parse("00010203-0405-0607-0809-0a0b0c0d0e0f");
    host.Port = 0x1234;
    // The name is made from the first six digits of the ID.
    EXPECT_EQ(host.HostName(), "Host_000102");
    // The first three groups of the ID are written as little-endian numbers, which reverses their
    // bytes, and the other eight bytes keep their order.
    const std::string start = "03020100"
                              "0504"
                              "0706"
                              "08090a0b0c0d0e0f"
                              "00000000"
                              "00000000";
    // 00 stands for the missing address. 0100 is a domain name that is present but empty, and 3412
    // is the port.
    EXPECT_EQ(HexOf(host), start + "00"
                                   "0100"
                                   "3412");
    host.DomainName.reset();
    host.IpAddres = IpAddress::Parse("10.0.0.5");
    // Now the address is present (01), with its length in four bytes before its own four, and the
    // domain name is missing (00).
    EXPECT_EQ(HexOf(host), start + "01"
                                   "04000000"
                                   "0a000005"
                                   "00"
                                   "3412");

    base::BinaryWriter writer;
    writer.Write(host);
    HostInfo read;
    base::BinaryReader(writer.Written()).Read(read);
    EXPECT_TRUE(base::AreEqual(read, host));
}

TEST(IpAddress, HasFourOrSixteenBytes) {
    for (const char* text : {"10.0.0.5", "2001:db8::1"}) {
        base::BinaryWriter writer;
        writer.Write(IpAddress::Parse(text));
        EXPECT_EQ(base::BinaryReader(writer.Written()).Read<IpAddress>().ToString(), text);
    }
    for (const char* wrong : {"", "10.0.0", "host", "10.0.0.5 "}) EXPECT_FALSE(IpAddress::TryParse(wrong)) << wrong;
    // The length 3 matches the bytes that follow, but no IP address has it.
    const base::Bytes three{3, 0, 0, 0, 1, 2, 3};
    EXPECT_THROW(base::BinaryReader(three).Read<IpAddress>(), base::FormatException);
    EXPECT_EQ(Network::IpAddressFunctions::IpAddress("rudp://[::1]:7000").ToString(), "::1");
    // Host names aren't looked up; the URL must contain an address.
    EXPECT_THROW(Network::IpAddressFunctions::IpAddress("rudp://host:7000"), base::ArgumentException);
}

}
}
