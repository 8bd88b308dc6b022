/*
 * Builds menu options from the balance data: one for each quality of each card kind of the wanted
 * type, whether or not the player has such a card. ForHero and ForDie prepare a target that says
 * what the card acts on, and MakeOptions binds it to the callbacks. Choosing an owned card goes
 * through ConfirmAndSpend to the card board, whose action ends in UseCard; choosing a missing one
 * only opens its description.
 */
#include "screens/arsenal/dice/HeroCardOptions.h"

#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/CardActions.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/CardBalance.h"
#include "screens/shared/items/CardItem.h"
#include "screens/shared/items/CardPanelState.h"
#include "ui/boards/UIMessageBoard.h"
#include "village/cards/CardsHelper.h"
#include "village/heroes/Arsenal.h"

using ZR_Client::UI::UIMessageBoard;
using ZR_Core::CardDesc;

namespace {

using Kind = ZR_Core::BalanceRecord<ZR_Core::CardSettingsDesc>;
using CardTarget = base::Ref<ZR_Core::CardDataForApply>;

/// Finds the last matching card in the player's list, or one that is already active for the character.
std::optional<CardDesc> FindCard(const ZR_Core::CardSettingsDesc& settings, CardQuality quality, int32_t hero) {
    // The loop doesn't stop at a match, so later cards replace earlier ones. The active card is
    // only a fallback: it has no entry in the player's list, so a description is made for it with
    // just the type and the card.
    std::optional<CardDesc> found;
    const auto& cards = PlayerCardList();
    for (const auto& [id, card] : cards.PlayerCards())
        if (card.Card->SettingsID == settings.ID && card.Card->Quality == quality) found = card;
    if (found) return found;
    if (const auto active = cards.TryGetActiveCardByType(settings.ID, quality, hero)) {
        found.emplace().SetType(settings.Type());
        found->Card = active;
    }
    return found;
}

void UseCard(int32_t card, const CardTarget& target, const Handler<>& onUsed) {
    // The card is looked up again by its ID, since the list may have changed while the menu or the
    // board was open. If it is gone or can't be applied to the target, nothing happens and onUsed
    // isn't called.
    const auto* const found = PlayerCardList().PlayerCards().Find(card);
    if (!found || CardsHelper::GetApplyError(PlayerSession(), target.Get()) != ApplyCardError::NoError) return;
    onUsed.SafeInvoke();
    PlayerActions::ApplyCard(CardDesc(*found), target);
}

std::string GetOptionName(const ZR_Core::CardSettingsDesc& kind, CardQuality quality) {
    const std::string text = StringExt::Translate("lbl_content_" + base::EnumText(kind.Type()));
    // The quality must exist for this kind; MakeOptions checks that with ContainsKey before it
    // asks for the name.
    const auto* const settings = kind.Qualities[quality].Get();
    if (const auto* const valor = dynamic_cast<const ZR_Core::ValorCardSettings*>(settings))
        return StringExt::SetMessageArgs(text, valor->Valor);
    if (!dynamic_cast<const ZR_Core::FastExperienceCardSettings*>(settings)) return text;
    // The first argument must be a float and the second an int32_t, as std::get demands. A
    // fraction of 0.5 is shown as the factor 1.5, and 24 as a duration of 24 hours.
    const auto args = CardsHelper::GetArgs(kind, quality); // additional valor as a fraction, duration in hours
    return StringExt::SetMessageArgs(
        text, std::get<float>(args[0]) + 1,
        ZR_Client::Utils::StringUtils::Duration(base::TimeSpan::FromHours(std::get<int32_t>(args[1]))));
}

HeroCardOptions::Options MakeOptions(CardType type, int32_t hero, const CardTarget& target, const Handler<>& onUsed) {
    HeroCardOptions::Options options;
    for (const Kind& kind : Balance().CardsSettings) {
        if (kind->Type() != type) continue;
        for (const CardQuality quality : base::EnumValues<CardQuality>()) {
            if (!kind->Qualities.ContainsKey(quality)) continue;
            const auto card = FindCard(*kind, quality, hero);
            // Capturing by value copies even what the parameters refer to, which matters because
            // the option's callback runs after this function has returned. The card found now is
            // kept too, so the choice between using and describing is made when the menu is built.
            const auto show = [=] {
                const CardAction use = [=](int32_t id) { UseCard(id, target, onUsed); };
                // The nested callback may keep this reference after `show` has returned, because
                // it refers to the shared instance and not to a local object.
                auto& boards = UIMessageBoard::Instance();
                if (card)
                    HeroCardOptions::ConfirmAndSpend(hero, [=, &boards] {
                        boards.ShowMessage(
                            UIMessageBoardType::ShowCards,
                            {.Args = {use, CardPanelState::CardInventoryInfo, *card, /*isOpenFromKnorr*/ false, hero}});
                    });
                else
                    boards.ShowMessage(UIMessageBoardType::ShowCards,
                                       {.Args = {/*use*/ nullptr, CardPanelState::CardContextItemInfo, kind, quality,
                                                 /*isOpenFromKnorr*/ false}});
            };
            // An option without a card is marked as not enabled but still has its callback,
            // through which the description opens.
            options.Add({.Name = GetOptionName(*kind, quality),
                         .Callback = show,
                         .PriceType = ContextItemPriceType::Card,
                         .CardQuality = quality,
                         .IsEnable = card.has_value()});
        }
    }
    return options;
}

}

HeroCardOptions::Options HeroCardOptions::ForHero(int32_t hero) {
    // The two card types need different target classes, which even name the character's field
    // differently, so the options are made in two passes. Those for faster experience come first
    // in the menu.
    const auto experience = base::Make<ZR_Core::FastExpirienceCardDataForApply>();
    experience->CharacterDBID = hero;
    const auto valor = base::Make<ZR_Core::ValorCardDataForApply>();
    valor->CharacterID = hero;
    Options options = MakeOptions(CardType::FastExpirience, hero, experience, /*onUsed*/ {});
    for (const auto& option : MakeOptions(CardType::AddValor, hero, valor, /*onUsed*/ {})) options.Add(option);
    return options;
}

HeroCardOptions::Options HeroCardOptions::ForDie(int32_t hero, int32_t level, SlotStatsInfoType die,
                                                 const Handler<>& onUsed) {
    // All options in this menu share the one target, as they differ only in the card that is spent
    // on the same die.
    const auto target = base::Make<ZR_Core::RethrowDiceCardDataForApply>();
    target->CharacterID = hero;
    target->Level = level;
    target->ThrowMode = ThrowMode(die);
    return MakeOptions(CardType::RethrowDice, hero, target, onUsed);
}

void HeroCardOptions::ConfirmAndSpend(int32_t hero, const std::function<void()>& spend) {
    // Shared by all callers and kept until the program ends, but not stored, so the question
    // returns after a restart.
    [[clang::no_destroy]] static BXList<int32_t> warned;
    const auto* const found = Village().Arsenal().Characters().Find(hero);
    // A character that isn't found counts like one that isn't on trial: `spend` runs at once,
    // without a question.
    if (!found || !(*found)->IsTrial() || warned.Contains(hero)) return spend();
    const auto yes = [=] {
        // Only a confirmation is remembered. If the player dismisses the question, it is asked
        // again next time.
        warned.Add(hero);
        // The question is closed before `spend` runs, because `spend` may open a board of its own,
        // as the card options do, and hiding afterwards could close that one.
        UIMessageBoard::Instance().HidePanel();
        spend();
    };
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::SpendOnVisitor,
        {.FirstButtonCallback = yes, .Args = {TextProvider::GetCharacterName(**found)}});
}
