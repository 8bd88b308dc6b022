/*
 * Checks the key-value storage on top of the local preferences, with a map in memory in place of
 * the real ones. BinaryStorageLocalPrefs keeps its values in memory, and Save turns them into
 * bytes, then Base64, then one or more preference texts. Load goes the opposite way and replaces
 * what is in memory. LocalPrefsStorage instead writes each value to the preferences at once. Both
 * find the preferences through the ILocalPrefs singleton, which the fixture sets and clears around
 * each test.
 */
#include "base/Base64.h"
#include "base/DateTime.h"
#include "base/Errors.h"
#include "base/Guid.h"
#include "base/Hex.h"
#include "core/storage/BinaryStorageLocalPrefs.h"
#include "core/storage/ILocalPrefs.h"
#include "core/storage/LocalPrefsStorage.h"

#include <gtest/gtest.h>

namespace BX::Core::Engine {
namespace {

// Keeps the preferences in a sorted map and counts the calls of Save. Each key has a single value,
// whatever its type, unlike the storage under test.
struct MemoryPrefs : ILocalPrefs {
    using Value = std::variant<int32_t, float, std::string>;
    // The comparator std::less<> lets find and contains take a string_view without building a
    // string first.
    std::map<std::string, Value, std::less<>> Values;
    int Saves = 0;

    template <class T> T Get(std::string_view key, T defaultValue) const {
        const auto found = Values.find(key);
        // A missing key gives the default, but a key that holds another type makes std::get throw,
        // so a test that mixes up types doesn't pass unnoticed.
        return found == Values.end() ? defaultValue : std::get<T>(found->second);
    }
    bool HasKey(std::string_view key) const override { return Values.contains(key); }
    float GetFloat(std::string_view key, float defaultValue) const override { return Get(key, defaultValue); }
    void SetFloat(std::string_view key, float value) override { Values[std::string(key)] = value; }
    int32_t GetInt(std::string_view key, int32_t defaultValue) const override { return Get(key, defaultValue); }
    void SetInt(std::string_view key, int32_t value) override { Values[std::string(key)] = value; }
    std::string GetString(std::string_view key, std::string_view defaultValue) const override {
        return Get(key, std::string(defaultValue));
    }
    void SetString(std::string_view key, std::string_view value) override {
        Values[std::string(key)] = std::string(value);
    }
    void DeleteKey(std::string_view key) override { Values.erase(std::string(key)); }
    void DeleteAll() override { Values.clear(); }
    void Save() override { ++Saves; }
};

struct StorageTest : testing::Test {
    // The members are built before this body runs, so Storage is created while the singleton isn't
    // set yet. The destructor clears the pointer before Prefs goes away.
    StorageTest() { SingletonManual<ILocalPrefs>::SetInstance(&Prefs); }
    ~StorageTest() override { SingletonManual<ILocalPrefs>::SetInstance(nullptr); }

    /// Returns the keys of the stored texts with their lengths, such as "save_0:500000 ".
    std::string DescribeStoredKeys() const {
        std::string parts;
        // Every stored value must be a text here, otherwise std::get throws. The map is sorted, so
        // the parts come out in order of their keys.
        for (const auto& [key, value] : Prefs.Values)
            parts += key + ":" + std::to_string(std::get<std::string>(value).size()) + " ";
        return parts;
    }

    MemoryPrefs Prefs;
    BinaryStorageLocalPrefs Storage{"save"};
};

TEST_F(StorageTest, HasOneValueOfEachTypePerKey) {
    Storage.SetInt("a", 5);
    Storage.SetString("a", "text");
    Storage.DeleteKey("a"); // only deletes the number
    EXPECT_TRUE(Storage.HasKey("a"));
    // The number is gone, so the default comes back, although HasKey still finds the text under
    // the same key.
    EXPECT_EQ(Storage.GetInt("a", 7), 7);
    EXPECT_EQ(Storage.GetString("a"), "text");
    Storage.SetString("a", {}); // null, which is ignored
    EXPECT_EQ(Storage.GetString("a", "default"), "text");
    EXPECT_EQ(Storage.GetString("b"), "");
}

TEST_F(StorageTest, WritesTheFormatThatIsSavedAndSent) {
    // An empty storage is four counts of 4 bytes, all zero: 16 bytes or 32 hex digits.
    EXPECT_EQ(base::ToHex(Storage.GetAsByteArray()), std::string(32, '0'));
    Storage.SetInt("a", 1);
    Storage.SetFloat("f", 1.5f);
    Storage.SetString("é", "");
    Storage.SetBool("b", true);
    // For each type, the number of values, then their keys and values. Texts start with their length in bytes.
    EXPECT_EQ(base::ToHex(Storage.GetAsByteArray()), "01000000"
                                                     "02000000"
                                                     "6100"
                                                     "01000000"
                                                     "01000000"
                                                     "02000000"
                                                     "6600"
                                                     "0000c03f"
                                                     "01000000"
                                                     "02000000"
                                                     "e900"
                                                     "00000000"
                                                     "01000000"
                                                     "02000000"
                                                     "6200"
                                                     "01");
}

TEST_F(StorageTest, LoadsSavedData) {
    // The last three bytes stand for the lone surrogate D800, which strict UTF-8 doesn't allow. It
    // must survive the way to UTF-16 and back, or the key can't be found after loading.
    const std::string halfSurrogatePair = "x\xED\xA0\x80";
    Storage.SetFloat("volume", 0.5f);
    Storage.SetBool("music", true);
    Storage.SetString(halfSurrogatePair, "Рагнар 😀");
    EXPECT_TRUE(Storage.Save());
    EXPECT_EQ(Prefs.Saves, 1);
    // Set after Save, so Load has to drop it: loading replaces the content and doesn't merge.
    Storage.SetInt("later", 1);

    EXPECT_TRUE(Storage.Load());
    EXPECT_FALSE(Storage.HasKey("later"));
    EXPECT_EQ(Storage.GetFloat("volume"), 0.5f);
    EXPECT_TRUE(Storage.GetBool("music"));
    EXPECT_EQ(Storage.GetString(halfSurrogatePair), "Рагнар 😀");
}

TEST_F(StorageTest, SplitsALongTextAndForgetsTheOldParts) {
    // Saves a text whose stored form, in Base64, has this length.
    const auto saveWithLength = [this](size_t length) {
        const size_t otherBytes = 16 + 8 + 2; // the counts of the four types, the lengths of key and text, the key
        // Base64 makes 4 characters of 3 bytes, and each x takes 2 bytes. For 400 that is 300
        // bytes, less 26 others, so 137 letters.
        Storage.SetString("t", std::string((length / 4 * 3 - otherBytes) / 2, 'x'));
        Storage.Save();
        return DescribeStoredKeys();
    };
    // The limit is 500,000: one Base64 group less still fits under the plain key, the limit itself
    // already gets a numbered key. The key of the other form must disappear each time.
    EXPECT_EQ(saveWithLength(499'996), "save:499996 ");
    EXPECT_EQ(saveWithLength(500'000), "save_0:500000 ");
    // The number of parts is rounded down: 1,499,996 / 500,000 gives 2, so the second part holds
    // 999,996.
    EXPECT_EQ(saveWithLength(1'499'996), "save_0:500000 save_1:999996 "); // the last part gets the rest
    EXPECT_TRUE(Storage.Load());
    EXPECT_EQ(saveWithLength(1'500'000), "save_0:500000 save_1:500000 save_2:500000 ");
    // All three numbered parts must go, since leftovers would show up in the described keys.
    EXPECT_EQ(saveWithLength(400), "save:400 ");
    Storage.Clear();
    EXPECT_EQ(DescribeStoredKeys(), "");
}

TEST_F(StorageTest, StartsEmptyIfTheSavedDataIsMissingOrDamaged) {
    EXPECT_TRUE(Storage.Load());
    // The 16 zero bytes of an empty storage become 24 characters of Base64.
    EXPECT_EQ(DescribeStoredKeys(), "save:24 "); // Load has saved the empty storage
    const auto withEmptyOtherTypes = [](base::Bytes numbers) {
        // Three counts of 4 bytes. The new bytes are zero, so the other types are empty and only
        // the numbers are damaged.
        numbers.resize(numbers.size() + 12); // the number of values of each other type
        return numbers;
    };
    // The first has one byte of a 4-byte value, the second a key of 3 bytes where UTF-16 needs an
    // even number, and the third has two values under the same empty key.
    for (const base::Bytes& damaged :
         {base::Bytes{1, 0, 0, 0, 2, 0, 0, 0, 'a', 0, 1, 0, 0, 0, 1},                           // truncated
          withEmptyOtherTypes({1, 0, 0, 0, 3, 0, 0, 0, 'a', 0, 'b', 0, 0, 0, 0}),               // half a code unit
          withEmptyOtherTypes({2, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0})}) { // a duplicate
        Prefs.SetString("save", base::ToBase64(damaged));
        EXPECT_FALSE(Storage.Load()) << base::ToHex(damaged);
        // Nothing that was read before the damage may remain in the storage.
        EXPECT_EQ(base::ToHex(Storage.GetAsByteArray()), std::string(32, '0'));
    }
    Prefs.SetString("save", "no Base64");
    EXPECT_FALSE(Storage.Load());
}

TEST_F(StorageTest, KeepsLongsGuidsAndDatesAsTexts) {
    const auto guid = base::Guid::Parse("00010203-0405-0607-0809-0a0b0c0d0e0f");
    Storage.SetLong("long", INT64_MIN);
    Storage.SetGuid("guid", guid);
    // Only the ticks are stored, as the text "77". The kind is lost, so a UTC date comes back as
    // Unspecified.
    Storage.SetDateTime("date", base::DateTime(77, base::DateTimeKind::Utc));
    EXPECT_EQ(Storage.GetLong("long", 1), INT64_MIN);
    EXPECT_EQ(Storage.GetGuid("guid", {}), guid);
    EXPECT_EQ(Storage.GetString("date"), "77");
    EXPECT_EQ(Storage.GetDateTime("date", {}).Kind(), base::DateTimeKind::Unspecified);
    // An empty text counts as missing and gives the default, whereas a text that isn't a number
    // throws.
    Storage.SetString("long", "");
    EXPECT_EQ(Storage.GetLong("long", 1), 1);
    Storage.SetString("long", "1x");
    EXPECT_THROW(Storage.GetLong("long", 1), base::FormatException);
}

TEST_F(StorageTest, CanWriteDirectlyToTheSettingsWithAPrefix) {
    LocalPrefsStorage direct("menu.");
    direct.SetBool("open", true);
    direct.SetInt("count", 2);
    // A boolean is stored as the integer 1, under the prefix and the key joined together.
    EXPECT_EQ(Prefs.GetInt("menu.open", 0), 1);
    EXPECT_FALSE(direct.GetBool("count")); // only 1 is true
    EXPECT_TRUE(direct.GetBool("missing", true));
}

}
}
