#pragma once

#include "game/data/records/NewsRecords.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "standin/accounts/Letters.h"
#include "standin/accounts/Outsiders.h"
#include "standin/sites/OutsidePages.h"
#include "standin/sites/SupportPages.h"
#include "standin/sites/WebRows.h"
#include "standin/village/GroupNews.h"
#include "standin/village/LessonDice.h"
#include "standin/village/Losses.h"
#include "standin/village/PeopleTexts.h"
#include "village/session/VillageSessionDesc.h"

namespace StandIn {

/// The village that new players start with.
struct FirstVillage : VillageSessionDesc {
    BXDictionary<std::string, std::string> BattleHosts; ///< the address that answers pings, by cluster
    RECORD(FirstVillage)
};

/// The hand-written content of the servers in content/server/: one file per subject.
struct ServerContent {
    /// Throws FormatException with the name of a file that can't be read. `teachesNewcomers` makes new players start
    /// with the tutorial.
    explicit ServerContent(const std::filesystem::path& folder, bool teachesNewcomers = false);

    std::vector<Country> Countries;
    std::vector<PlayerCard> Bots;
    std::vector<Clan> Clans;
    ClanRecords::ClanConfigurationData ClanRules;
    std::vector<ZR_Core::NewsDesc> News;
    StandIn::Losses::Texts Losses;
    LetterLanguages Letters;
    SupportLanguages Support;
    PeopleLanguages People;
    GroupNewsLanguages GroupNews;
    OutsideServices Outside;
    OutsidePageLanguages OutsidePages;
    FirstVillage Village;
    StandIn::LessonDice LessonDice;
    std::string PasswordPrivateKey; ///< clients encrypt passwords with the public key
};

}
