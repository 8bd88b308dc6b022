/*
 * Shows the player's own profile and lets them change their name and picture. Show fills in the
 * values and subscribes to the events that keep them current, and Hide drops those subscriptions.
 * A rename passes through a message board, local checks of the name, payment and the request; the
 * answer arrives as an event and either updates the name and price or leads back to the board with
 * the refused name. The player's data is borrowed through a pointer, which must be set before Show
 * reads it.
 */
#include "screens/profile/ProfilePlayerSubpanel.h"

#include "app/texts/ObsceneCensorManager.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/BattlePassControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/RateInfoControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/AccountActions.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/metagame/GroupsAndMail.h"
#include "protocol/metagame/RatingCommands.h"
#include "screens/shared/Refusals.h"
#include "screens/shared/items/HeroBoards.h"
#include "screens/shared/prices/Purchase.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "services/social/SocialNetwork.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Village {

DESCRIBE(ProfilePlayerSubpanel, Base<PlayerPage>, m_clanName, _playerId, m_renameCost, m_renameSilver, m_renameGold,
         m_taskArrow, OPERATION(OnChangeNameClick), OPERATION(OnChangeAvatarClick))

void ProfilePlayerSubpanel::OnInit() {
    PlayerPage::OnInit();
    // Gives Desc a value from the start, so Show can use it even if SetPlayer isn't called from
    // elsewhere.
    SetPlayer(PlayerSession().PlayerDesc, PlayerBattlePass().IsPremium());
}

// Keeps only the address of the player, who must therefore outlive this use. What is on screen
// doesn't change until the next Show.
void ProfilePlayerSubpanel::SetPlayer(const ZR_Core::PlayerDesc& player, bool isBattlePassPremium) {
    Desc = &player;
    IsBattlePassPremium = isBattlePassPremium;
}

void ProfilePlayerSubpanel::Show() {
    using Self = ProfilePlayerSubpanel;
    PlayerPage::Show();
    UpdateCost();
    ShowName(Desc->Name, IsBattlePassPremium);
    ShowFame(::Village().BattlePoints());
    // Accepts and ignores any arguments, so the same function serves for the first display and as
    // the handler of the rating command.
    const auto showLikes = [this](auto&&...) { ShowLikes(PlayerRatings().LikesCount()); };
    showLikes();
    ShowRing(GetOwnRing());
    m_avatar->SetAvatar(Desc->Avatar, Desc->AvatarUrl);
    const auto showClan = [this] {
        const auto& clan = PlayerClans().CurrentClan;
        m_clanName->SetText(clan ? clan->Name : StringExt::Translate("lbl_no_clan"));
    };
    showClan();
    _playerId->SetText(base::Format("{0} {1}", StringExt::Translate("lbl_player_id"), Desc->AccountID));

    // Every Show adds these subscriptions anew. Hide must clear them in between, or each event
    // would be handled twice.
    m_shownSubscriptions.Add(PlayerEvents().EventChangeNameAnswer, Method<&Self::OnChangeNameAnswer>(this));
    m_shownSubscriptions.Add(::Village().EventGoldChanged, Method<&Self::OnGoldChanged>(this));
    m_shownSubscriptions.Add(::Village().EventBattlePointsChanged, [this] { ShowFame(::Village().BattlePoints()); });
    m_shownSubscriptions.Add(ZR_MultiplayerCore::CmdRateInfo::EventExecute, showLikes);
    m_shownSubscriptions.Add(PlayerClans().EventOnClanRefresh, showClan);
    using enum SocialNetwork::AuthorizeType;
    // Networks that Find doesn't return are skipped. Each handler captures its own picture type,
    // so that logging out of one network leaves the other's picture alone.
    for (const auto& [type, picture] :
         {std::pair(Facebook, AvatarType::Facebook), std::pair(Vkontakte, AvatarType::VK)})
        if (const auto network = SocialNetwork::Find(type))
            m_shownSubscriptions.Add(network->EventUserLoggedOut, [this, picture] { OnNetworkLoggedOut(picture); });
}

void ProfilePlayerSubpanel::Hide() {
    PlayerPage::Hide();
    m_shownSubscriptions.Clear();
    m_taskArrow->HideTaskArrow();
}

// ---- Picture

void ProfilePlayerSubpanel::OnChangeAvatarClick() { Container()->ShowChangeAvatar(); }

// Does nothing unless the picture on display comes from that network. Otherwise a random default
// picture takes its place, and the display is filled from Desc again, which relies on ChangeAvatar
// having updated it by then.
void ProfilePlayerSubpanel::OnNetworkLoggedOut(AvatarType networkPicture) {
    if (m_avatar->Type() != networkPicture) return;
    PlayerActions::ChangeAvatar(BX::Core::RandomUtils::GetRandomElement(ZR::MetagameService::GetDefaultAvatars()));
    m_avatar->SetAvatar(Desc->Avatar, Desc->AvatarUrl);
}

// ---- Name

/// True for the name of players who haven't chosen one yet.
static bool IsDefaultName(const std::string& name) { return name == "Player"; }

// Purchase receives this function itself rather than a value, so the price is computed when it
// asks. The label uses the same function and so agrees with it.
static Cost GetRenameCost() { return {Rules().RenameAccountCostResourceType, PlayerSession().RenameCost()}; }

// A price of 0 shows the "free" text and neither currency icon; a price of 1500 in silver shows
// the formatted number and the silver icon. The colour depends on the balance, which is why a
// change of gold also leads here.
void ProfilePlayerSubpanel::UpdateCost() {
    const auto [type, count] = GetRenameCost();
    m_renameCost.SetText(count == 0 ? StringExt::Translate("lbl_free_change_name")
                                    : Utils::StringUtils::FormatNumberByDigitNumber3(count));
    const auto& colors = UIManager::Instance().ColorSettings();
    const bool hasEnough = ::Village().HasEnoughtResourceOrEquivalentPremium(type, count);
    m_renameCost.SetColor(hasEnough ? colors.GetEnoughMoney() : colors.GetNoEnoughMoney());
    m_renameGold->SetActive(count > 0 && type == ResourceType::Premium);
    m_renameSilver->SetActive(count > 0 && type == ResourceType::Silver);
}

void ProfilePlayerSubpanel::OnChangeNameClick() {
    m_taskArrow->HideTaskArrow();
    ShowRenameMessage(Desc->Name);
}

// Whether the change is free depends on the player's current name, not on startName. After a
// refusal the board opens with the refused name, and a player still called "Player" is again
// offered the free change.
void ProfilePlayerSubpanel::ShowRenameMessage(const std::string& startName) {
    // -1: this change is free.
    const int32_t cost = IsDefaultName(PlayerSession().PlayerName()) ? -1 : Rules().RenameAccountCost;
    // The board reads the first five arguments; the third says that a player is renamed, not a hero. The last two are
    // for its text.
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::RenamePlayer,
        {.FirstButtonCallback = Method<&ProfilePlayerSubpanel::TryRename>(this),
         .Args = {startName, Rules().MaxAccountNameLength, true, Rules().RenameAccountCostResourceType, cost,
                  Rules().MaxAccountNameLength, Rules().RenameAccountCost}});
}

// The text must be read before the board is hidden, while it is still the current message. Both
// checks come before the payment, so a name refused here costs nothing.
void ProfilePlayerSubpanel::TryRename() {
    auto& boards = UIMessageBoard::Instance();
    const std::string name = dynamic_cast<ZRRenameCharacterMessageBoard&>(*boards.CurrentMessage()).Text();
    boards.HidePanel();
    if (IsDefaultName(name)) return boards.ShowMessage(UIMessageBoardType::CannotSetDefaultName);
    if (ObsceneCensorManager::Instance().HasBadWords(name))
        return boards.ShowMessage(UIMessageBoardType::WrongPlayerName);
    // The player has already agreed on the rename board, so this goes straight to Pay. The name is
    // copied, because the callback can run after this method has returned.
    Purchase{.Cost = GetRenameCost,
             .SourceID = "Rename",
             .Buy =
                 [self = engine::Handle(this), name] {
                     if (self) self->Rename(name);
                 }}
        .Pay();
}

/// Blocks input until the host answers. The block is locked, so that the closing board doesn't end it.
void ProfilePlayerSubpanel::Rename(const std::string& name) {
    UIManager::BlockUI(UISpin::Mode::Immediate, /*isLocked*/ true);
    PlayerActions::ChangeName(name);
}

void ProfilePlayerSubpanel::OnChangeNameAnswer(TextMessage error, const std::string& newName) {
    // Releases the locked block from Rename. It comes before the error check, so that the player
    // can use the error message and the board that follows.
    UIManager::UnblockUI(/*unlock*/ true);
    if (error != TextMessage::None)
        return ShowServerError(error, [self = engine::Handle(this), newName] {
            if (self) self->ShowRenameMessage(newName);
        });
    // The rename may have changed the price, for example after a free first change. The name comes
    // from the answer, so the display doesn't depend on Desc being updated already.
    UpdateCost();
    ShowName(newName, IsBattlePassPremium);
}

}
