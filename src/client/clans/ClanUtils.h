#pragma once

#include "async/Task.h"
#include "client/clans/ClanModels.h"
#include "game/data/metagame/ClanNames.h"

namespace ZR_Client::Clans {

ENUM(ClanError, int32_t, None, NotEnoughMoney, WrongClanName, WrongClanNameWhiteSpaceAtTheBeginning,
     WrongClanNameWhiteSpaceAtTheEnd, WrongClanMessage, WrongClanNameObsceneWords)

/// What the screens of clans share.
struct ClanUtils {
    /// Waits for what the player has asked of the clan service. False when it was refused: a board tells why, and
    /// `onClosed` follows its button. All other failures are for the caller.
    static Duskel::Async::Task<bool> HandleClanRequest(Duskel::Async::Task<> request, Handler<> onClosed);
    /// The same for what nobody else waits for: it never fails. A lost connection and a cancellation end it without a
    /// word, and all that nobody expects has the general board.
    static Duskel::Async::Task<bool> TryClanRequest(Duskel::Async::Task<> request, Handler<> onClosed);

    // What the texts may be, and whether the player can pay for them.

    static ClanError CanCreateClan(const ClanCreateModel& model);
    static ClanError CanRenameClan(const CurrentClanModel& model);
    static ClanError CanChangeClanMessages(const CurrentClanModel& model) {
        return AppropriateClanMessage(*model.WelcomeMessage);
    }
    /// Tells the player what is wrong. `pay` follows once he has got what he had too little of.
    static void ShowMistake(ClanError error, ResourceType type, int32_t cost, const std::string& source, Handler<> pay);
    static ClanError AppropriateClanName(std::string_view name);
    static ClanError AppropriateClanMessage(std::string_view text);
};

/// How the values of clans are called in the language of the player.
struct TranslateUtils {
    static std::string Translate(ClanRecords::ClanInvitePolicyDto policy);
    static std::string TranslateColored(ClanRecords::ClanInvitePolicyDto policy);
    static std::string Translate(ClanRankType rank);
    static std::string Translate(ClanRecords::ClanBankTransferType type);
    static std::string Translate(ClanRecords::ClanActivity activity);
};

/// What else a rank may do stands in the ClanConfigurationData.
struct ClanExtensions {
    static bool CanInviteOtherPlayers(ClanRankType rank) { return rank > ClanRankType::Member; }
    // The highest and the lowest stay.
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
