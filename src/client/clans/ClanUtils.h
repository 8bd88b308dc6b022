#pragma once

#include "async/Task.h"
#include "client/clans/ClanModels.h"
#include "game/data/metagame/ClanNames.h"

namespace ZR_Client::Clans {

ENUM(ClanError, int32_t, None, NotEnoughMoney, WrongClanName, WrongClanNameWhiteSpaceAtTheBeginning,
     WrongClanNameWhiteSpaceAtTheEnd, WrongClanMessage, WrongClanNameObsceneWords)

/// Functions that the clan screens share.
struct ClanUtils {
    /// Waits for a request of the player to the clan service. Returns false if the service refuses it: usually, a
    /// message explains why, and its button calls `onClosed`. All other errors are thrown.
    static Duskel::Async::Task<bool> HandleClanRequest(Duskel::Async::Task<> request, Handler<> onClosed);
    /// Like HandleClanRequest, but never throws: it ends silently if the connection is lost or the request is
    /// cancelled, and shows the general error message for unexpected errors.
    static Duskel::Async::Task<bool> TryClanRequest(Duskel::Async::Task<> request, Handler<> onClosed);

    // Check whether the texts are allowed. The first two also check whether the player can pay.

    static ClanError CanCreateClan(const ClanCreateModel& model);
    static ClanError CanRenameClan(const CurrentClanModel& model);
    static ClanError CanChangeClanMessages(const CurrentClanModel& model) {
        return AppropriateClanMessage(*model.WelcomeMessage);
    }
    /// Shows the player what is wrong with the name, or that they have too little of the resource. In the latter case,
    /// `pay` is called once they have got it.
    static void ShowError(ClanError error, ResourceType type, int32_t cost, const std::string& source, Handler<> pay);
    static ClanError AppropriateClanName(std::string_view name);
    static ClanError AppropriateClanMessage(std::string_view text);
};

/// The names of the clans' enumeration values, in the player's language.
struct TranslateUtils {
    static std::string Translate(ClanRecords::ClanInvitePolicyDto policy);
    static std::string TranslateColored(ClanRecords::ClanInvitePolicyDto policy);
    static std::string Translate(ClanRankType rank);
    static std::string Translate(ClanRecords::ClanBankTransferType type);
    static std::string Translate(ClanRecords::ClanActivity activity);
};

struct ClanExtensions {
    /// Not used at the moment: ClanConfigurationData::HasRole decides who can invite players.
    static bool CanInviteOtherPlayers(ClanRankType rank) { return rank > ClanRankType::Member; }
    // The highest and the lowest rank stay the same.
    static ClanRankType NextRank(ClanRankType rank) {
        return std::min(ClanRankType(int(rank) + 1), ClanRankType::Leader);
    }
    static ClanRankType PreviousRank(ClanRankType rank) {
        return std::max(ClanRankType(int(rank) - 1), ClanRankType::Member);
    }
};

}

using ZR_Client::Clans::ClanUtils;
using ZR_Client::Clans::TranslateUtils;
