/*
 * Runs the battle buttons for abilities, the fatality and glyphs. AbilityButton follows the
 * current hero, takes a slot from it through AbilitySlotOf, and shows that slot's shade,
 * countdown, pulsing and label; its subclasses choose the slot, subscribe to its events and pass
 * presses to the input controller. GlyphBehaviour is separate, since its glyph comes from the
 * player's locket and not from the hero. In both, Tick polls what can change from frame to frame,
 * while events start and correct the countdowns.
 */
#include "client/hud/joystick/AbilityButtons.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/input/InputController.h"
#include "core/events/ViewSubscriptions.h"
#include "core/storage/ILocalPrefs.h"
#include "engine/routine/Time.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/data/metagame/BattleResults.h"
#include "game/effects/EffectTypeInfo.h"
#include "game/effects/fatality/FatalityController.h"
#include "ui/manager/UIManager.h"
#include "ui/touch/Control.h"

using ZR::MetagameService::IsMultiplayer;
using ZR_Core::Ability;
using ZR_Core::AbilitySlot;
using ZR_Core::Fatality;
using ZR_Core::Glyph;

DESCRIBE(AbilityButton, Base<AnimatedButtonContent>, m_timer, m_cooldownProgressBar, m_cooldownTimerAnimator,
         m_pulsationFrame, m_pulsationPeriod, m_word, m_name, m_about)
DESCRIBE(AbilityBehaviour, Base<AbilityButton>, m_abilityIndex, m_sprite)
DESCRIBE(FatalityBehaviour, Base<AbilityButton>, m_activeDummy)
DESCRIBE(GlyphBehaviour, Base<UIBehaviourBase>, m_timer, m_timerProgressBar, m_glyphSprite, m_glyphStone,
         m_availabilityMask, m_glyphsCount, m_name, m_about, m_slotIndex, m_pulsationGlyphStone, m_pulsationFrames,
         m_pulsationPeriod)

namespace {

// Shared by the countdowns of abilities and glyphs, so that they tick alike.
constexpr float CountdownInterval = 0.5f; // seconds
// How long a label is shown, and how long after that a press can't show it again, in seconds.
constexpr float LabelDuration = 3, LabelCooldown = 10;

/// The effect that prevents the hero from using abilities, or null.
const CharacterEffect* SilencingEffectOf(const CharacterHuman& hero) {
    // Returns the effect and not its silence interface, because ShadeFor also needs the duration
    // from another interface of the same effect. If several silences are active, the first in the
    // list counts.
    for (const auto& effect : hero.CharacterEffects)
        if (const auto* silence = effect->As<ICharacterEffectSilence>(); silence && silence->IsActive())
            return effect.Get();
    return nullptr;
}

/// Does nothing if the button has no such labels.
void SetLabelTexts(const engine::Handle<ZRText>& nameLabel, const engine::Handle<ZRText>& descriptionLabel,
                   const std::string& name, const std::string& description) {
    // Both labels are required: with just one of them, nothing is set.
    if (!nameLabel || !descriptionLabel) return;
    nameLabel->SetText(name);
    descriptionLabel->SetText(description);
    descriptionLabel->GetObject().SetActive(true); // the template hides it, since other buttons have no description
}

}

// ---- Pulsing

void Pulsation::Activate(bool isOn, bool isForced) {
    // Buttons request a state every frame, so a request without a change must return here, or the
    // colour would start again each time. Forcing is for the first call, when the stored state may
    // already match but the pictures don't.
    if (std::exchange(m_isOn, isOn) == isOn && !isForced) return;
    m_colorPosition = 0;
    for (const auto& picture : Pictures) picture->GetObject().SetActive(isOn);
    // Paints at once, so the pictures don't appear in the colour left from the last pulse.
    if (isOn) Paint();
}

void Pulsation::Tick(float period) {
    if (!m_isOn) return;
    // The period is the time of one way, from 0 to 1. With a period of 0.5 and a frame of 0.1 the
    // step is 0.2: from 0.9 rising, the next value would be 1.1, so the position stays at 0.9 and
    // only the direction flips; the frame after gives 0.7.
    const float next = m_colorPosition + (m_isRising ? 1 : -1) * engine::Time::FrameTime() / period;
    if (next > 0 && next < 1)
        m_colorPosition = next;
    else
        m_isRising = !m_isRising;
    Paint();
}

void Pulsation::Paint() const {
    // The position stays within 0 and 1, which Tick ensures by rejecting steps that would reach or
    // cross either end.
    const engine::Color color =
        UIManager::Instance().ColorSettings().GetBattleAbilityPulsationColor().At(m_colorPosition);
    for (const auto& picture : Pictures) picture->Color = color;
}

// ---- The base of all ability buttons

void AbilityButton::OnInit() {
    AnimatedButtonContent::OnInit();
    // Hidden until a hero with a suitable slot appears.
    GetObject().SetActive(false);
    if (m_pulsationFrame) m_pulsation.Pictures = {m_pulsationFrame};
    ActivatePulsation(false, /*force*/ true);
    m_hero.Start(
        [this](CharacterHuman& hero, ViewSubscriptions& subscriptions) { SubscribeToHero(hero, subscriptions); },
        [this](CharacterHuman&) {
            // The slot belongs to the hero that is leaving; with null here, Tick and OnAppearStart
            // no longer read it.
            m_slot = nullptr;
            GetObject().SetActive(false);
        });
}

void AbilityButton::OnDeInit() { m_hero.Stop(); }

void AbilityButton::SubscribeToHero(CharacterHuman& hero, ViewSubscriptions& subscriptions) {
    // Must be set before the calls below, since Description and UpdateCountdown read it.
    m_slot = AbilitySlotOf(hero);
    // Without a slot the button subscribes to nothing and stays hidden for this hero.
    if (!m_slot) return;
    SetLabelTexts(m_name, m_about, TextProvider::Get(m_slot->EffectType()), Description());
    const auto updateContent = [this, &hero] {
        // A hero without a main weapon is treated like one with a torch. This runs on every
        // attached weapon and once below for the present state.
        const auto weapon = hero.MainWeapon();
        SetActiveState(weapon && !weapon->IsTorch()); // heroes with a torch can't use abilities
    };
    subscriptions.Add(hero.EventAttachWeapon, [updateContent](CharacterHuman&, Weapon&, bool) { updateContent(); });
    subscriptions.Add(hero.EventSilenceStateChanged, [this] { UpdateCountdown(); });
    SubscribeToAbility(*m_slot, subscriptions);
    // Clears the previous hero's countdown first. Otherwise ShowCountdown would only update the
    // running timer, and a cooldown that isn't triggered yet would leave the old number in place.
    m_timer->HideTimer();
    UpdateCountdown();
    updateContent();
}

void AbilityButton::OnAppearStart() {
    // Without a slot the base's appearance is skipped as well.
    if (!m_slot) return;
    m_timer->HideTimer();
    UpdateCountdown();
    // Sets the shade before the base makes the button appear, so that it doesn't start with an
    // outdated one.
    m_cooldownProgressBar->SetValue(ShadeFor(m_slot->CantActivateReason()));
    AnimatedButtonContent::OnAppearStart();
}

void AbilityButton::Tick() {
    AnimatedButtonContent::Tick();
    if (m_slot) ShowState(m_slot->CantActivateReason());
    m_pulsation.Tick(m_pulsationPeriod);
    const bool isShown = m_labelTimeLeft > 0;
    // Keeps falling below zero, so a negative value tells how long ago the label's time ran out;
    // OnClick uses this as the label's cooldown.
    m_labelTimeLeft -= engine::Time::FrameTime();
    // Compares the time before and after the step, so the label is hidden in the one frame in
    // which its time runs out.
    if (isShown && m_labelTimeLeft <= 0 && !Control()->Hover()) HideLabel();
}

std::string AbilityButton::Description() const {
    return TextProvider::ProcessCharacterEffectDesc(TextProvider::GetDescription(m_slot->EffectType()),
                                                    m_slot->EffectDesc());
}

void AbilityButton::ShowState(ActivationFailReason reasons) {
    m_cooldownProgressBar->SetValue(ShadeFor(reasons));
    // Pulses only if nothing prevents the activation and using the ability now would also be of
    // use.
    ActivatePulsation(reasons == ActivationFailReason{} && m_slot->IsUsefulActivate(), /*force*/ false);
}

// Returns the shaded part of the button, 0 for ready and 1 for fully blocked. The order sets the
// priority: a reason in the mask gives 1 at once, then a silence hides the cooldown. With 2 of 4
// seconds of silence left it gives 0.5, even if 6 of 10 seconds of cooldown remain; without the
// silence it gives 0.6. Other reasons give 1.
float AbilityButton::ShadeFor(ActivationFailReason reasons) const {
    if (reasons == ActivationFailReason{}) return 0;
    if (HasAnyFlag(reasons, ActivationFailReason::DisabledAbilityButtonMask)) return 1;
    // Needs a current hero. It is called while m_slot is set, and the slot is cleared when the
    // hero goes.
    if (const auto* silence = SilencingEffectOf(*m_hero.Get()))
        return silence->As<ICharacterEffectSilence>()->DurationLeft() /
               silence->As<ICharacterEffectContinuous>()->Duration();
    return HasAnyFlag(reasons, ActivationFailReason::Cooldown) ? m_slot->CooldownLeft() / Cooldown() : 1;
}

void AbilityButton::OnActivated() {
    HideLabel();
    // A delayed cooldown starts later, and UpdateCountdown shows it.
    if (!m_slot->IsDelayCooldown) m_timer->SetTimer(m_slot->CooldownLeft(), CountdownInterval);
}

// A silence outranks the cooldown here as in ShadeFor, so number and shade agree. When it ends,
// the event calls this again and the remaining cooldown returns. A cooldown that is left but not
// yet triggered changes nothing on the timer.
void AbilityButton::UpdateCountdown() {
    if (const auto* silence = SilencingEffectOf(*m_hero.Get()))
        ShowCountdown(silence->As<ICharacterEffectSilence>()->DurationLeft());
    else if (m_slot->CooldownLeft() <= 0)
        m_timer->HideTimer();
    else if (m_slot->IsCooldownTriggered)
        ShowCountdown(m_slot->CooldownLeft());
}

void AbilityButton::ShowCountdown(float seconds) {
    // A new countdown starts without the animation, which marks a correction of one that is
    // already visible.
    if (!m_timer->IsShowing()) return m_timer->SetTimer(seconds, CountdownInterval);
    m_timer->UpdateTimer(seconds);
    PlayCountdownChange();
}

void AbilityButton::PlayCountdownChange() {
    // Some buttons have no animator, and one on an inactive object is left alone.
    if (m_cooldownTimerAnimator && m_cooldownTimerAnimator->GetObject().IsActiveInHierarchy())
        m_cooldownTimerAnimator->Play("main_state");
}

void AbilityButton::OnClick() {
    // Use comes last because it performs the action: the checks before it must pass first. A false
    // from it counts as a refusal, too.
    const bool isAccepted = m_slot && IsBattlable(Session().SessionState()) && Use(PlayerInput());
    if (isAccepted) return PlayClick();
    Play(RefusalAnimationName);
    // A refused press explains the button, but not in a fight and not soon after the last label.
    // With the label shown at second 0 and gone at 3, a press can show it again from second 13.
    if (m_slot && m_labelTimeLeft <= -LabelCooldown && !SeesNearbyEnemy(*Hero())) ShowLabel(LabelDuration);
}

void AbilityButton::ShowLabel(float seconds) {
    if (!m_word) return;
    m_word->SetActive(true);
    m_labelTimeLeft = seconds;
}

void AbilityButton::HideLabel() {
    if (m_word) m_word->SetActive(false);
    // Ends a running label at 0 but keeps a negative value, so hiding it again doesn't restart the
    // label's cooldown: 2 becomes 0, and -5 stays -5.
    m_labelTimeLeft = std::min(m_labelTimeLeft, 0.0f);
}

// ---- An ability

base::Ptr<AbilitySlot> AbilityBehaviour::AbilitySlotOf(CharacterHuman& hero) const {
    // A hero with fewer abilities gives null for the higher indices, which keeps those buttons
    // hidden.
    return m_abilityIndex < hero.Abilities.Count() ? hero.Abilities[m_abilityIndex].Get() : nullptr;
}

void AbilityBehaviour::SubscribeToAbility(AbilitySlot& slot, ViewSubscriptions& subscriptions) {
    SetSprite(m_sprite, AssetPathProvider::CharacterEffect(slot.EffectType()));
    // The cast relies on AbilitySlotOf, which takes the slot from the hero's abilities.
    auto& ability = static_cast<Ability&>(slot);
    subscriptions.Add(ability.EventActivated, [this](Ability&) { OnActivated(); });
    subscriptions.Add(ability.EventCooldownChanged, [this](Ability&) { UpdateCountdown(); });
}

// The full length, by which ShadeFor divides the time left.
float AbilityBehaviour::Cooldown() const { return static_cast<const Ability&>(*CurrentSlot()).Cooldown(); }

bool AbilityBehaviour::Use(InputController& input) {
    return input.WantActivateAbility(static_cast<Ability&>(*CurrentSlot()));
}

// ---- The fatality

base::Ptr<AbilitySlot> FatalityBehaviour::AbilitySlotOf(CharacterHuman& hero) const {
    // Evaluated when a hero is bound, so a later change of these conditions shows with the next
    // hero.
    const bool isShown =
        GameProgram().BattleController()->FatalityController->FatalityEnabled && IsMultiplayer(Session().BattleMode());
    return isShown ? hero.Fatality.Get() : nullptr;
}

void FatalityBehaviour::SubscribeToAbility(AbilitySlot& slot, ViewSubscriptions& subscriptions) {
    auto& fatality = static_cast<Fatality&>(slot);
    subscriptions.Add(fatality.EventActivated, [this](Fatality&) { OnActivated(); });
    subscriptions.Add(fatality.EventCooldownChanged, [this](Fatality&) { UpdateCountdown(); });
}

bool FatalityBehaviour::Use(InputController& input) { return input.ActivateFatality(); }

std::string FatalityBehaviour::Description() const {
    // The base's description, with its values filled in, becomes an argument of the text about the
    // control.
    return StringExt::SetMessageArgs(StringExt::Translate("lbl_control_fatality"), AbilityButton::Description());
}

void FatalityBehaviour::UpdateCountdown() {
    if (Fatality::HideCooldown())
        m_timer->HideTimer();
    else
        AbilityButton::UpdateCountdown();
    PlayCountdownChange(); // also when the countdown starts
}

void FatalityBehaviour::ShowState(ActivationFailReason reasons) {
    AbilityButton::ShowState(reasons);
    const bool isReady = reasons == ActivationFailReason{};
    m_activeDummy->SetActive(isReady);
    // The flag spares ExplainOnce, and its read of the preferences, in later frames.
    if (isReady && !m_isExplained) ExplainOnce();
}

/// Explains the fatality the first time that it is ready while the player has time to read.
void FatalityBehaviour::ExplainOnce() {
    // Returns before the flag is set, so a fatality that becomes ready in a fight is explained
    // once no enemy is near.
    if (SeesNearbyEnemy(*Hero())) return;
    m_isExplained = true;
    auto& prefs = BX::Core::Engine::LocalPrefs();
    if (prefs.GetInt(ExplainedPref, 0) == 1) return;
    // Saved before the label appears, so the explanation isn't repeated in later battles.
    prefs.SetInt(ExplainedPref, 1);
    prefs.Save();
    // Shown for 6 seconds, without regard to the label's cooldown, since nobody pressed the
    // button.
    ShowLabel(2 * LabelDuration); // the player reads it for the first time
}

// ---- A glyph

void GlyphBehaviour::OnInit() {
    if (m_pulsationGlyphStone) {
        m_pulsation.Pictures = m_pulsationFrames;
        // The stone pulses together with the frames, in the same colour.
        m_pulsation.Pictures.Add(m_pulsationGlyphStone);
    }
    ActivatePulsation(false, /*force*/ true);
    GetObject().SetActive(false);
    SubscribeToHero();
    // The button gets its glyph through OnPlayerAdded, when the player's own information arrives;
    // until then it stays hidden.
    Session().StartCollectionSessionInfoPlayer(ViewMethod<&GlyphBehaviour::OnPlayerAdded>(this),
                                               ViewMethod<&GlyphBehaviour::OnPlayerRemoved>(this));
    ViewSubscriptions::Add(m_subscriptions, Session().EventLocalSessionInfoChanged,
                           Method<&GlyphBehaviour::OnLocalSessionInfoChanged>(this));
}

void GlyphBehaviour::OnDeInit() {
    // Takes the same two handlers as the start did, so that the session can drop them.
    Session().StopCollectionSessionInfoPlayer(ViewMethod<&GlyphBehaviour::OnPlayerAdded>(this),
                                              ViewMethod<&GlyphBehaviour::OnPlayerRemoved>(this));
    m_hero.Stop();
}

void GlyphBehaviour::SubscribeToHero() {
    m_hero.Start(
        [this](CharacterHuman& hero, ViewSubscriptions& subscriptions) {
            // Death changes whether the glyph is usable, so the mask is updated at once instead of
            // at the next timed refresh.
            subscriptions.Add(hero.EventDead, [this](Character&, const PunchInfo&) { Refresh(); });
            subscriptions.Add(hero.EventCharacterEffectChanged, [this](Punchable&, CharacterEffect& effect, bool) {
                if (effect.Offers<ICharacterEffectPurification>()) Refresh(); // it makes some glyphs unusable
            });
            Refresh();
        },
        [this](CharacterHuman&) { Refresh(); }, LocalHeroTracker::IsWatched);
}

void GlyphBehaviour::OnPlayerAdded(SessionInfoPlayer& player) {
    // Other players' information arrives here too and must not change this button.
    if (player.AccountID == Session().AccountID()) BindToLocket();
}

void GlyphBehaviour::OnPlayerRemoved(SessionInfoPlayer& player) {
    if (player.AccountID == Session().AccountID()) UnsetGlyph();
}

/// Called when the viewer of a replay has selected another player.
void GlyphBehaviour::OnLocalSessionInfoChanged() {
    // Stops following the old hero before starting again, and then takes the glyph from the locket
    // of the account that is now current.
    m_hero.Stop();
    SubscribeToHero();
    BindToLocket();
    Refresh();
}

void GlyphBehaviour::BindToLocket() {
    // Comes before the checks, so that each early return leaves the button hidden and without
    // subscriptions to an old glyph.
    UnsetGlyph();
    const auto* account = Session().PlayersGameplayInfo.Find(Session().AccountID());
    // No information about the account, or a locket with fewer slots than this button's index,
    // means there is no glyph to show.
    if (!account || m_slotIndex >= (*account)->Locket.Count()) return;
    const auto& glyph = (*account)->Locket[m_slotIndex];
    if (glyph && glyph->GlyphDesc.Count != 0) SetGlyph(*glyph);
}

void GlyphBehaviour::SetGlyph(Glyph& glyph) {
    m_glyph = &glyph;
    SetSprite(m_glyphSprite, AssetPathProvider::GlyphIcon(glyph.GlyphDesc.BalanceID));
    const std::string stone = AssetPathProvider::GlyphStone(glyph.GlyphDesc.ActivityType());
    SetSprite(m_glyphStone, stone);
    if (m_pulsationGlyphStone) SetSprite(m_pulsationGlyphStone, stone);
    ShowCount();
    GetObject().SetActive(true);
    ViewSubscriptions::Add(m_glyphEvents, glyph.EventActivated, Method<&GlyphBehaviour::OnActivated>(this));
    // The click is subscribed together with the glyph and dropped with it, which is why OnClick
    // can use m_glyph without a check.
    m_glyphEvents.Add(Control()->EventClick, Method<&GlyphBehaviour::OnClick>(this));
}

void GlyphBehaviour::UnsetGlyph() {
    m_glyphEvents.Clear();
    m_glyph = nullptr;
    GetObject().SetActive(false);
}

// Using up the last glyph hides the button; otherwise the new count and the cooldown that has just
// begun are shown.
void GlyphBehaviour::OnActivated(Glyph& glyph) { glyph.GlyphDesc.Count == 0 ? UnsetGlyph() : ShowCount(); }

/// Also updates the countdown, and the description, which contains the count.
void GlyphBehaviour::ShowCount() {
    const std::string count = base::ToText(m_glyph->GlyphDesc.Count);
    m_glyphsCount->SetText(count);
    const std::string description = TextProvider::GetGlyphLevelDescription(m_glyph->EffectType, m_glyph->Level);
    SetLabelTexts(m_name, m_about, TextProvider::Get(ProductType::Glyph, m_glyph->EffectType),
                  StringExt::SetMessageArgs(StringExt::Translate("lbl_glyph_left"), description, count));
    const float left = m_glyph->CooldownLeft();
    // Starts the timer from the time left, so a glyph bound in the middle of its cooldown shows
    // the right number.
    if (left > 0)
        m_timer->SetTimer(left, CountdownInterval);
    else
        m_timer->HideTimer();
}

void GlyphBehaviour::Tick() {
    // The progress bar and the mask are updated at intervals of m_updateTimer, while the pulsing
    // below needs every frame to look smooth.
    if (engine::Time::Game() >= m_nextUpdateTime) Refresh();
    ActivatePulsation(m_glyph && m_glyph->CanActivate() && m_glyph->IsUsefulActivate(), /*force*/ false);
    m_pulsation.Tick(m_pulsationPeriod);
}

void GlyphBehaviour::Refresh() {
    // Any refresh postpones the next timed one, including those caused by events.
    m_nextUpdateTime = engine::Time::Game() + m_updateTimer;
    const float left = m_glyph && m_glyph->GlyphDesc.Count > 0 ? m_glyph->CooldownLeft() : 0;
    // The fraction that remains: 5 of 20 seconds give 0.25. A missing glyph has left at 0, so the
    // division is never reached with a null glyph.
    m_timerProgressBar->SetValue(left > 0 ? left / m_glyph->Cooldown : 0);
    // Usable needs a living hero, a glyph, none of the reasons in the mask, and an effect that
    // wouldn't be wasted. Reasons outside the mask don't cover the button.
    const bool isUsable = m_hero.Get() && !m_hero.Get()->Dead() && m_glyph &&
                          !HasAnyFlag(m_glyph->CantActivateReason(), ActivationFailReason::DisabledGlyphButtonMask) &&
                          !m_glyph->IsWasted();
    m_availabilityMask->GetObject().SetActive(!isUsable);
}

void GlyphBehaviour::OnClick() {
    const auto hero = m_hero.Get();
    // Repeats the conditions at the moment of the press, because the mask can be as old as the
    // refresh interval. Replays show the button but don't accept presses.
    if (!IsBattlable(Session().SessionState()) || GameProgram().IsReplay() || !hero || hero->Dead() ||
        !m_glyph->CanActivate() || m_glyph->IsWasted())
        return;
    // The count isn't lowered here; the display changes when the glyph reports its activation to
    // OnActivated.
    BattleClient().ActivateGlyph(*m_glyph, GlyphActivateDesc(*m_glyph->Effect, *hero, m_slotIndex));
}
