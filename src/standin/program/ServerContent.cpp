/*
 * Loads hand-written JSON from one folder into the members when the object is constructed. The
 * village comes in up to two layers: the common one, then for the tutorial a second one read into
 * the same record, so their order matters. An exception on the way leaves no object behind.
 */
#include "standin/program/ServerContent.h"

#include "base/Describe.h"
#include "base/File.h"

namespace StandIn {

DESCRIBE(FirstVillage, Base<VillageSessionDesc>, BattleHosts)

/// A value as people write it.
template <class T> static void Read(const std::filesystem::path& file, T& content) {
    try {
        content = base::FromJson<T>(base::ReadTextFile(file), {}, base::JsonSource::HandWritten);
    } catch (const base::FormatException& error) {
        // The file's name goes in front of the message, and the first exception is passed along as
        // the cause. Exceptions of other types go through unchanged.
        throw base::FormatException("'" + file.string() + "': " + error.Message(), std::current_exception());
    }
}

ServerContent::ServerContent(const std::filesystem::path& folder, bool teachesNewcomers) {
    Read(folder / "countries.json", Countries);
    Read(folder / "bots.json", Bots);
    Read(folder / "clans.json", Clans);
    Read(folder / "clan_rules.json", ClanRules);
    Read(folder / "news.json", News);
    Read(folder / "letters.json", Letters);
    Read(folder / "people.json", People);
    Read(folder / "outside_services.json", Outside);
    Read(folder / "sign_in.json", SignIn);
    base::ReadJsonFile(Village.AsRecord(), folder / "village");
    // Without a "newcomer" folder the flag changes nothing, and players start with the common
    // village.
    if (teachesNewcomers && exists(folder / "newcomer")) {
        Village.TutorialData.Clear(); // lists would go on
        Village.VillageDesc.Runes.Clear();
        base::ReadJsonFile(Village.AsRecord(), folder / "newcomer");
    }
    const base::Json keys = base::Json::Parse(base::ReadTextFile(folder / "keys.json"), base::JsonSource::HandWritten);
    PasswordPrivateKey = keys["PasswordPrivateKey"].Get<std::string>();
}

}
