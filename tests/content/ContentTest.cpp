/*
 * Checks the game's content without playing: resources, animations of screens, scenes,
 * translations and keys. The fixture turns each logged message into an entry in Mistakes, and some
 * tests add their own findings to the same list. A test can therefore go through all the files and
 * report everything at the end, instead of stopping at the first problem.
 */
#include "base/File.h"
#include "base/Json.h"
#include "core/utils/DefaultCrypter.h"
#include "core/utils/TextManagerUtils.h"
#include "engine/Headless.h"
#include "engine/animation/Animation.h"
#include "engine/assets/TextAsset.h"
#include "engine/device/Folders.h"
#include "engine/resources/AssetLibrary.h"
#include "engine/template/DesignFile.h"
#include "logging/Debug.h"

#include <regex>

namespace engine {
namespace {

using testing::IsEmpty;

/// Finds all mistakes in the game's files, and reports where each one is.
struct ContentTest : Headless {
    ContentTest() {
        // The type of the message is ignored, so even a harmless one logged during a test counts
        // as a mistake.
        m_subscriptions.Add(Debug::EventLog, [this](const std::string& text, const base::Object*, LogType) {
            Mistakes.push_back(text);
        });
    }
    std::vector<std::string> Mistakes;

private:
    // Declared after Mistakes, so it is destroyed before the list that the handler writes to.
    Subscriptions m_subscriptions;
};

/// Find also loads files that don't contain a SceneObject.
TEST_F(ContentTest, EveryResourceLoads) {
    // The result isn't used, because problems with loading are expected in the log.
    for (const std::string& path : Resources::PathsIn("")) Resources::Find(path, AssetClass::Of<SceneObject>());
    EXPECT_THAT(Mistakes, IsEmpty());
}

TEST_F(ContentTest, AutomaticAnimationsOfScreensHaveTheirClip) {
    // An animation without any clips is accepted. Only one that has clips, but none chosen to play
    // by itself, is reported. Inactive objects count too, since a screen may show them later.
    for (const std::string& path : Resources::PathsIn("templates/ui"))
        for (const auto& animation :
             Resources::Load<SceneObject>(path)->GetAllInChildren<Animation>(Inactive::Included))
            if (animation->PlaysAutomatically && !animation->Clip && !animation->Clips.empty())
                Mistakes.push_back(path);
    EXPECT_THAT(Mistakes, IsEmpty());
}

/// Only checks the files of the scenes, because loading the first scene would start the game.
TEST_F(ContentTest, EverySceneIsWithoutMistakes) {
    EXPECT_THAT(CheckDesignFiles(Folders::Content / "scenes", AssetLibrary::FindReferenced), IsEmpty());
}

using Words = BXDictionary<std::string, std::string>;

const std::string Languages = "config/languages/";

Words ReadTexts(const std::string& path) {
    Words words;
    BX::Core::TextManagerUtils::ParseXML(Resources::Load<TextAsset>(Languages + path)->Text(), words);
    return words;
}

/// Returns "{0}{1}" for a text with these two placeholders.
std::string FindPlaceholders(const std::string& text) {
    // Matches numbers in braces, such as "{0}", and letters in square brackets, such as "[Name]".
    static const std::regex pattern("\\{[0-9]+\\}|\\[[A-Za-z]+\\]");
    // A set sorts and drops duplicates, so a translation may reorder or repeat placeholders: "{1}
    // of {0}, {1}" also gives "{0}{1}".
    std::set<std::string> placeholders;
    for (std::sregex_iterator it(text.begin(), text.end(), pattern), end; it != end; ++it)
        placeholders.insert(it->str());
    std::string joined;
    for (const std::string& placeholder : placeholders) joined += placeholder;
    return joined;
}

TEST_F(ContentTest, AllLanguagesHaveTheSameTexts) {
    std::map<std::string, std::string> files; // by the IDs of their texts
    for (const std::string& path : Resources::PathsIn(Languages + "english")) {
        // Keeps the slash: "config/languages/english/menu" gives "/menu", which can follow the
        // name of either language.
        const std::string file = path.substr(path.rfind('/'));
        const Words expected = ReadTexts("english" + file), words = ReadTexts("russian" + file);
        for (const auto& [id, text] : expected) {
            const std::string* translation = words.Find(id);
            if (!translation || FindPlaceholders(*translation) != FindPlaceholders(text))
                Mistakes.push_back("russian" + file + ": " + id);
            // An ID must be unique across all files, not just within its own. If it's taken,
            // emplace changes nothing, and the map still names the first file.
            if (!files.emplace(id, file).second) Mistakes.push_back(file + ": " + id + " is also in " + files[id]);
        }
        for (const auto& [id, text] : words)
            if (!expected.ContainsKey(id)) Mistakes.push_back("english" + file + " lacks " + id);
    }
    // Without any files, the loop would find no mistakes and the test would prove nothing.
    EXPECT_FALSE(files.empty());
    // The loop only visits the English files, so an additional Russian one shows up just in this
    // count.
    EXPECT_EQ(Resources::PathsIn(Languages + "russian").size(), Resources::PathsIn(Languages + "english").size());
    EXPECT_THAT(Mistakes, IsEmpty());
}

TEST_F(ContentTest, KeysOfClientAndServersMatch) {
    const auto read = [](const char* file) {
        return base::Json::Parse(base::ReadTextFile(Folders::Content / file), base::JsonSource::HandWritten);
    };
    const base::Json client = read("keys.json"), server = read("server/keys.json");
    const BX::Core::DefaultCrypter crypter;
    const base::Bytes data{1, 2, 3};
    // Two keys belong together if data encrypted with the public one comes back unchanged through
    // the private one.
    const auto expectPair = [&](const base::Json& publicKey, const base::Json& privateKey) {
        const base::Bytes encrypted = crypter.EncryptCombine(data, publicKey.Get<std::string>());
        EXPECT_EQ(crypter.DecryptCombine(encrypted, privateKey.Get<std::string>()), data);
    };
    expectPair(client["PasswordPublicKey"], server["PasswordPrivateKey"]);
    expectPair(client["EditorPublicKey"], server["ServerPrivateKey"]); // a pair in spite of their names
    expectPair(server["BalancePublicKey"], server["BalancePrivateKey"]);
    // For these, only the length of 32 characters is checked, not a counterpart on the server.
    for (const char* name : {"BalanceIntegrity", "DeviceInfoIntegrity", "InviteFriendsIntegrity"})
        EXPECT_EQ(client[name].Get<std::string>().size(), 32) << name;
}

}
}
