/*
 * Checks what descriptions make possible for a class: writing it in a binary format and reading it
 * back, comparing, copying and clearing it, calling its operations by name and creating it from a
 * class name. A description lists the members for general use, while a separate wire list sets
 * their order and form in the binary data. Chest combines most cases, including a second base
 * class, a property with a side effect and a reference to a derived object, and MakeChest gives
 * the tests equal but independent copies of it.
 */
#include "base/DateTime.h"
#include "base/DescribeWire.h"
#include "base/Guid.h"
#include "base/Hex.h"
#include "core/collections/BXDictionary.h"
#include "core/serialization/IBinaryData.h"

#include <gtest/gtest.h>

namespace base::test {
namespace {

// The gap before 5 shows whether the value of an entry is written or its position.
ENUM(Quality, int32_t, Trash, Ordinary, Brilliant = 5)

struct Point {
    float X = 0, Y = 0;
    WIRE_RECORD(Point)
};
DESCRIBE(Point, X, Y)
WIRE(Point, X, Y)

struct Item : Object, IRecord, BX::Core::IBinaryData {
    int32_t Count = 1;
    WIRE_RECORD(Item)
};
DESCRIBE(Item, Count)
WIRE(Item, Count)

struct Sword : Item {
    std::string Owner;
    WIRE_RECORD(Sword)
};
// The description names the base first and the wire list names it last, so the bytes reveal which
// order was used.
DESCRIBE(Sword, Base<Item>, Owner)
WIRE(Sword, Owner, Base<Item>)

struct Padding {
    // As the first base of Chest it moves Lock away from the start of the object, so access to
    // Lock's members needs an adjusted pointer.
    virtual ~Padding() = default;
    int Bytes = 7;
};
struct Lock : IRecord {
    virtual bool IsSafe() const = 0;
    int32_t Strength() const { return m_strength; }
    void SetStrength(int32_t strength) { m_strength = strength; }
    int32_t Pick() { return --m_strength; }
    RECORD(Lock)

private:
    int32_t m_strength = 3;
};
DESCRIBE(Lock, PROPERTY(Strength))

class Chest : public Padding, public Lock {
public:
    bool IsSafe() const override { return true; }
    int32_t Level() const { return m_level; }
    void SetLevel(int32_t level) {
        m_level = level;
        Locks.Add(level); // so a copy only equals the original if Level is set before Locks
    }

    BXList<Quality> Qualities;
    BXList<int32_t> Locks;
    BXDictionary<Quality, Point> Places;
    std::optional<std::string> Name;
    std::optional<Quality> Best;
    Ref<Item> Content = Make<Item>();
    std::string Key;
    bool IsOpen = false;
    WIRE_RECORD(Chest)

private:
    // The force must exceed 0.5 and the key must match exactly; otherwise the chest ends up
    // closed, even if it was open.
    std::string Open(float force, std::string_view key) {
        IsOpen = force > 0.5f && key == Key;
        return IsOpen ? "open" : "closed";
    }
    void Close() { IsOpen = false; }

    int32_t m_level = 1;
};
// Strength, Locks and Key are described but not on the wire, so they take part in comparing and
// copying only. Pick is inherited from Lock, yet can be offered as an operation here.
DESCRIBE(Chest, Base<Lock>, PROPERTY(Level), Qualities, Locks, Places, Name, Best, Content, Secret(Key), IsOpen,
         OPERATION(Open), OPERATION(Close), OPERATION(Pick))
WIRE(Chest, As<uint8_t>(PROPERTY(Level)), As<int16_t>(Qualities), Count<uint8_t>(Places), PresentFlag(Name),
     MissingFlag(Best), Content, IsOpen)

Chest MakeChest() {
    Chest chest;
    chest.SetLevel(300);
    chest.Qualities = {Quality::Brilliant, Quality::Trash};
    chest.Places.Add(Quality::Ordinary, {1.5f, -2});
    chest.Name = "old";
    chest.Key = "sesame";
    auto sword = Make<Sword>();
    sword->Count = 9;
    sword->Owner = "Ulf";
    chest.Content = sword;
    return chest;
}

TEST(Record, IsWrittenAndReadInTheOrderOfItsWireList) {
    BinaryWriter writer;
    writer.Write(MakeChest());
    // Numbers are little-endian: 300 is cut to its low byte, 44 or 2c, and 1.5 is 0000c03f. Texts
    // start with their length. The 01 before "old" means that Name is present, while the 01 after
    // it means that Best is missing. The sword follows with Owner before Count.
    EXPECT_EQ(ToHex(writer.Written()), "2c"
                                       "02000000"
                                       "05000000" // 5 and 0, with 16 bits each
                                       "01"
                                       "01000000"
                                       "0000c03f"
                                       "000000c0"
                                       "01"
                                       "036f6c64"
                                       "01"
                                       "03556c66"
                                       "09000000"
                                       "00");
    Chest read;
    // The data doesn't name the class of the content, so the reader needs a Sword in place, which
    // is then filled rather than replaced.
    read.Content = Make<Sword>();
    const Item* held = read.Content.Get();
    BinaryReader(writer.Written()).Read(read);
    EXPECT_EQ(read.Level(), 44); // 300 is written as a byte
    EXPECT_EQ(read.Qualities, MakeChest().Qualities);
    EXPECT_EQ(read.Content.Get(), held);
    EXPECT_EQ(dynamic_cast<const Sword&>(*held).Owner, "Ulf");
}

struct Profile {
    std::optional<Guid> Emblem;
    std::optional<Point> Home;
    std::optional<std::string> Url;
    TimeSpan Zone;
    BXList<Quality> Liked;
    Quality Best = Quality::Trash;
    Ref<Item> Gift = Make<Item>();
    WIRE_RECORD(Profile)
};
// Describes the class and its wire form in one list.
DESCRIBE_WIRE(Profile, MissingFlag(AsText(Emblem)), PresentFlag(AsJson(Home)), NullAsEmpty(Url), Minutes(Zone),
              Count<uint8_t>(As<uint8_t>(Liked)), AsName(Best), New(Gift))

TEST(Record, HasMembersInOtherFormsOnTheWire) {
    Profile profile{Guid::NewGuid(),           Point{1, 2},          "",
                    TimeSpan::FromMinutes(90), {Quality::Brilliant}, Quality::Ordinary};
    BinaryWriter writer;
    writer.Write(profile);
    Profile read;
    const Ref<Item> old = read.Gift;
    BinaryReader reader(writer.Written());
    reader.Read(read);
    // New creates another object on reading, unlike the Content of a Chest.
    EXPECT_NE(read.Gift, old);
    EXPECT_EQ(reader.Remaining(), 0);
    EXPECT_FALSE(AreEqual(read, profile));
    profile.Url.reset(); // an empty text is read as a missing one
    EXPECT_TRUE(AreEqual(read, profile));
    // The Guid takes 36 characters and a length byte, the point is 17 characters of JSON and a
    // length byte, and "Ordinary" takes 8 + 1.
    EXPECT_EQ(writer.Size(), 1 + 37 + 1 + 18 + 1 + 8 + 2 + 9 + 4); // each number is a flag or a member

    // A count of 256 doesn't fit in one byte and is refused, whereas a Level that is too large is
    // cut.
    profile.Liked.resize(256);
    EXPECT_THROW(writer.Write(profile), InvalidOperationException);
    // The writer still holds the bytes of the earlier writes.
    writer.Clear();
    writer.Write(Profile());
    // The first byte marks Emblem as missing and the second Home as not present. The last nine are
    // "Trash" after its length and the default Count of 1, from the new Gift.
    EXPECT_EQ(ToHex(writer.Written()), "0100"
                                       "00"
                                       "0000000000000000"
                                       "00"
                                       "05547261736801000000");
    // The record was filled before, so reading has to empty its optional members and its list.
    BinaryReader(writer.Written()).Read(read);
    EXPECT_TRUE(AreEqual(read, Profile()));
}

TEST(Record, IsComparedCopiedAndClearedMemberByMember) {
    Chest chest = MakeChest(), other = MakeChest();
    EXPECT_TRUE(AreEqual(chest, other));
    other.SetStrength(9);
    EXPECT_FALSE(AreEqual(chest, other));
    other.SetStrength(3);
    other.Places.Find(Quality::Ordinary)->Y = 3;
    EXPECT_FALSE(AreEqual(chest, other));
    CopyMembers(chest, other);
    EXPECT_TRUE(AreEqual(chest, other));
    // Copying shares the object behind the reference instead of duplicating it.
    EXPECT_EQ(chest.Content, other.Content);

    ClearRecord(chest);
    EXPECT_TRUE(AreEqual(chest, Chest()));
    EXPECT_FALSE(AreEqual(chest, other));
    // Clearing the chest must have given it other content, since the sword it shared is unchanged.
    EXPECT_EQ(As<Sword>(other.Content)->Owner, "Ulf");

    As<Sword>(other.Content)->Owner = "Olaf";
    EXPECT_FALSE(AreEqual(other, MakeChest())) << "objects behind a reference to their base class are compared whole";
}

TEST(Record, HasOperationsThatAreCalledByName) {
    Chest chest = MakeChest();
    const RecordType& type = RecordTypeOf<Chest>();
    // The int and the character pointer have to be converted to the float and string_view that
    // Open takes.
    const std::any arguments[] = {1, "sesame"};
    EXPECT_EQ(std::any_cast<std::string>(type.FindOperation("Open")->Call(&chest, arguments)), "open");
    type.FindOperation("Close")->Call(&chest);
    EXPECT_FALSE(chest.IsOpen);
    EXPECT_THROW(type.FindOperation("Close")->Call(&chest, arguments), ArgumentException);
    // Strength starts at 3 and Pick returns the lowered value.
    EXPECT_EQ(std::any_cast<int32_t>(type.FindOperation("Pick")->Call(&chest)), 2);
    EXPECT_FALSE(type.FindOperation("Burn"));
}

TEST(Record, CanBeCreatedByClassName) {
    const RecordType* type = RecordType::Find("Sword");
    ASSERT_TRUE(type);
    const auto item = Ref<Item>::Adopt(type->New<Item>());
    // Although held as an Item, the object reports the type it was created from.
    EXPECT_EQ(&item->AsRecord().Type, type);
    EXPECT_EQ(type->FindMember("Count")->DeclaringType, &RecordTypeOf<Item>());
    EXPECT_THROW(type->New<Chest>(), InvalidCastException);
    // Lock is abstract, so it has a description but no way to be created.
    EXPECT_THROW(RecordTypeOf<Lock>().New<Lock>(), NotSupportedException);
    EXPECT_FALSE(RecordType::Find("Spoon"));
    EXPECT_TRUE(RecordType::Find("BX.Core.Vector3f")) << "classes that this program doesn't use must be found, too";
}

}
}
