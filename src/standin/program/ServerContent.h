#pragma once

#include "game/data/records/News.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "standin/sites/WebRows.h"

namespace StandIn {

/// What people write for the servers, in content/server/: a file for each subject.
struct ServerContent {
    /// Throws FormatException with the name of a file that can't be read.
    explicit ServerContent(const std::filesystem::path& folder);

    std::vector<Country> Countries;
    std::vector<PlayerCard> Bots;
    std::vector<Clan> Clans;
    ClanRecords::ClanConfigurationData ClanRules;
    std::vector<ZR_Core::NewsDesc> News;
    std::string PasswordPrivateKey; ///< clients encrypt passwords with the other half
};

}
