#pragma once

#include "game/data/records/NewsRecords.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "servers/accounts/Letters.h"
#include "servers/accounts/SimulatedNetworks.h"
#include "servers/sites/SimulatedNetworkPages.h"
#include "servers/sites/SupportPages.h"
#include "servers/sites/WebRoutes.h"
#include "servers/village/DataLossNews.h"
#include "servers/village/GroupChatNotifier.h"
#include "servers/village/LessonDice.h"
#include "servers/village/SocialBotTexts.h"
#include "village/session/VillageSessionDesc.h"

namespace GameServers {

/// The village that new players start with.
struct FirstVillage : VillageSessionDesc {
    BXDictionary<std::string, std::string> BattleHosts; ///< for each cluster of battle hosts, the address to ping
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
    GameServers::DataLossNews::Texts Losses;
    LetterLanguages Letters;
    SupportLanguages Support;
    PeopleLanguages SocialBots;
    GroupNewsLanguages GroupNews;
    SignInServices External;
    SimulatedNetworkLanguages SimulatedPageTexts;
    FirstVillage Village;
    GameServers::LessonDice LessonDice;
    std::string PasswordPrivateKey; ///< clients encrypt passwords with the public key
};

}
