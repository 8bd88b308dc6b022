#include "servers/program/ServerContent.h"

#include "base/Describe.h"
#include "base/File.h"

namespace GameServers {

DESCRIBE(FirstVillage, Base<VillageSessionDesc>, BattleHosts)
DESCRIBE(LessonDice, Health, Damage, Ability1, Ability2)

/// Reads a value from a hand-written JSON file.
template <class T> static void Read(const std::filesystem::path& file, T& content) {
    try {
        content = base::FromJson<T>(base::ReadTextFile(file), {}, base::JsonSource::HandWritten);
    } catch (const base::FormatException& error) {
        throw base::FormatException("'" + file.string() + "': " + error.Message(), std::current_exception());
    }
}

/// Merges `part` into `all`. Objects are merged recursively; any other value is replaced.
static void MergeJson(base::Json& all, const base::Json& part) {
    if (!all.As<base::Json::Object>() || !part.As<base::Json::Object>()) {
        all = part;
        return;
    }
    for (const auto& [name, value] : part.Members()) {
        base::Json member = all[name];
        MergeJson(member, value);
        all.Set(name, std::move(member));
    }
}

static base::Json ReadFolder(const std::filesystem::path& folder) {
    base::Json all = base::Json::Object();
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
        base::Json part;
        Read(file, part);
        MergeJson(all, part);
    }
    return all;
}

ServerContent::ServerContent(const std::filesystem::path& folder, bool teachesNewcomers) {
    Read(folder / "countries.json", Countries);
    Read(folder / "bots.json", Bots);
    Read(folder / "clans.json", Clans);
    Read(folder / "clan_rules.json", ClanRules);
    Read(folder / "news.json", News);
    Read(folder / "losses.json", Losses);
    Read(folder / "letters.json", Letters);
    Read(folder / "support_pages.json", Support);
    Read(folder / "people.json", SocialBots);
    Read(folder / "group_news.json", GroupNews);
    Read(folder / "outside_services.json", External);
    Read(folder / "outside_pages.json", SimulatedPageTexts);
    Read(folder / "lesson_dice.json", LessonDice);
    base::Json village = ReadFolder(folder / "village");
    if (teachesNewcomers && exists(folder / "newcomer")) MergeJson(village, ReadFolder(folder / "newcomer"));
    base::Populate(Village, village.ToString());
    const base::Json keys = base::Json::Parse(base::ReadTextFile(folder / "keys.json"), base::JsonSource::HandWritten);
    PasswordPrivateKey = keys["PasswordPrivateKey"].Get<std::string>();
}

}
