/*
 * Runs the HUD buttons for the powers of the player's hero: abilities, the fatality and the glyphs
 * of the locket. For the first two, PlayersHero reports a hero, PowerOf picks the power, and
 * Follow subscribes to the events that drive the countdown, while Tick polls the power for shade
 * and pulsing. A press goes through Use to the InputController. A glyph button instead takes its
 * glyph from the account's locket, checks its state at short intervals and sends a press to the
 * battle client. Both kinds share Pulsation.
 */
#include "client/hud/joystick/PowerButtons.h"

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
#include "game/effects/EffectKinds.h"
#include "game/effects/fatality/FatalityController.h"
#include "ui/manager/UIManager.h"
#include "ui/touch/Control.h"

using ZR::MetagameService::IsMultiplayer;
using ZR_Core::Ability;
using ZR_Core::AbilitySlot;
using ZR_Core::Fatality;
using ZR_Core::Glyph;

DESCRIBE(PowerButton, Base<AnimatedButtonContent>, m_timer, m_cooldownProgressBar, m_cooldownTimerAnimator,
         m_pulsationFrame, m_pulsationPeriod, m_word, m_name, m_about)
DESCRIBE(AbilityBehaviour, Base<PowerButton>, m_abilityIndex, m_sprite)
DESCRIBE(FatalityBehaviour, Base<PowerButton>, m_activeDummy)
DESCRIBE(GlyphBehaviour, Base<UIBehaviourBase>, m_timer, m_timerProgressBar, m_glyphSprite, m_glyphStone,
         m_availabilityMask, m_glyphsCount, m_name, m_about, m_slotIndex, m_pulsationGlyphStone, m_pulsationFrames,
         m_pulsationPeriod)

namespace {

constexpr float CountdownInterval = 0.5f;    // seconds
constexpr float WordTime = 3, WordRest = 10; // seconds for which a label is shown, and after which presses can show it
                                             // again

/// The effect that prevents the hero from using abilities, or null.
const CharacterEffect* SilenceOf(const CharacterHuman& hero) {
    // The first active silence in the list counts, even if a later one lasts longer.
    for (const auto& effect : hero.CharacterEffects)
        if (const auto* silence = effect->As<ICharacterEffectSilence>(); silence && silence->IsActive())
            return effect.Get();
    return nullptr;
}

/// Shows the name and the description.
void Explain(const engine::Handle<ZRText>& name, const engine::Handle<ZRText>& about, const std::string& power,
             const std::string& deed) {
    if (!name || !about) return;
    name->SetText(power);
    about->SetText(deed);
    about->GetObject().SetActive(true);
}

}

// ---- Pulsing

void Pulsation::Activate(bool isOn, bool isForced) {
    // Lets callers repeat the same state each frame without sending the pulse back to its start.
    // OnInit forces it, because m_isOn is already false while the pictures may still be active.
    if (std::exchange(m_isOn, isOn) == isOn && !isForced) return;
    m_place = 0;
    for (const auto& picture : Pictures) picture->GetObject().SetActive(isOn);
    if (isOn) Paint();
}

void Pulsation::Tick(float period) {
    if (!m_isOn) return;
    // A step that would reach or pass an end only turns the direction round, so m_place stays
    // between 0 and 1. With a period of 1 s and frames of 0.1 s, 0.95 would become 1.05: it stays
    // at 0.95, and the next frame goes down to 0.85.
    const float next = m_place + (m_isRising ? 1 : -1) * engine::Time::FrameTime() / period;
    if (next > 0 && next < 1)
        m_place = next;
    else
        m_isRising = !m_isRising;
    Paint();
}

void Pulsation::Paint() const {
    const engine::Color color = UIManager::Instance().ColorSettings().GetBattleAbilityPulsationColor().At(m_place);
    for (const auto& picture : Pictures) picture->Color = color;
}

// ---- The base of all ability buttons

void PowerButton::OnInit() {
    AnimatedButtonContent::OnInit();
    GetObject().SetActive(false);
    if (m_pulsationFrame) m_pulsation.Pictures = {m_pulsationFrame};
    ActivatePulsation(false, true);
    m_hero.Start([this](CharacterHuman& hero, ViewSubscriptions& to) { FollowHero(hero, to); },
                 [this](CharacterHuman&) {
                     // Tick, OnClick and OnAppearStart test only m_power before they lead to code
                     // that dereferences the hero, so it must be cleared when the hero goes.
                     m_power = nullptr;
                     GetObject().SetActive(false);
                 });
}

void PowerButton::OnDeInit() { m_hero.Stop(); }

void PowerButton::FollowHero(CharacterHuman& hero, ViewSubscriptions& to) {
    m_power = PowerOf(hero);
    if (!m_power) return;
    Explain(m_name, m_about, TextProvider::Get(m_power->EffectType()), About());
    // Keeps a reference to the hero, so it may be used only in subscriptions that end with him,
    // such as those in `to`.
    const auto updateContent = [this, &hero] {
        const auto weapon = hero.MainWeapon();
        SetActiveState(weapon && !weapon->IsTorch()); // a torch needs the hero's full attention
    };
    to.Add(hero.EventAttachWeapon, [updateContent](CharacterHuman&, Weapon&, bool) { updateContent(); });
    to.Add(hero.EventSilenceStateChanged, [this] { UpdateCountdown(); });
    Follow(*m_power, to);
    // An old countdown goes first: UpdateCountdown leaves the timer alone during a cooldown that
    // isn't triggered yet, and would treat a timer still showing as a mere correction.
    m_timer->HideTimer();
    UpdateCountdown();
    updateContent();
}

void PowerButton::OnAppearStart() {
    if (!m_power) return;
    m_timer->HideTimer();
    UpdateCountdown();
    m_cooldownProgressBar->SetValue(ShadeFor(m_power->CantActivateReason()));
    AnimatedButtonContent::OnAppearStart();
}

void PowerButton::Tick() {
    AnimatedButtonContent::Tick();
    if (m_power) ShowState(m_power->CantActivateReason());
    m_pulsation.Tick(m_pulsationPeriod);
    const bool isShown = m_wordTime > 0;
    // Goes on falling after the word has gone, and so measures the rest as well. ShowWord(3)
    // reaches 0 after 3 s and -10 after 13 s, when OnClick may show the word again. The start at
    // minus infinity lets the first refused press show it at once.
    m_wordTime -= engine::Time::FrameTime();
    if (isShown && m_wordTime <= 0 && !Control()->Hover()) HideWord();
}

std::string PowerButton::About() const {
    return TextProvider::ProcessCharacterEffectDesc(TextProvider::GetDescription(m_power->EffectType()),
                                                    m_power->EffectDesc());
}

void PowerButton::ShowState(ActivationFailReason reasons) {
    m_cooldownProgressBar->SetValue(ShadeFor(reasons));
    ActivatePulsation(reasons == ActivationFailReason{} && m_power->IsUsefulActivate(), false);
}

// Works out how much of the button lies in the shade. The order of the tests matters: a disabling
// reason covers it all, and a silence goes before a cooldown. With 2 s left of a 4 s silence the
// result is 0.5; without a silence, 6 s left of a 20 s cooldown give 0.3. A silence must also be
// an ICharacterEffectContinuous, as that pointer isn't checked.
float PowerButton::ShadeFor(ActivationFailReason reasons) const {
    if (reasons == ActivationFailReason{}) return 0;
    if (HasAnyFlag(reasons, ActivationFailReason::DisabledAbilityButtonMask)) return 1;
    if (const auto* silence = SilenceOf(*m_hero.Get()))
        return silence->As<ICharacterEffectSilence>()->DurationLeft() /
               silence->As<ICharacterEffectContinuous>()->Duration();
    return HasAnyFlag(reasons, ActivationFailReason::Cooldown) ? m_power->CooldownLeft() / Cooldown() : 1;
}

void PowerButton::OnActivated() {
    HideWord();
    // The countdown of a delayed cooldown comes later, through UpdateCountdown, once
    // IsCooldownTriggered is set.
    if (!m_power->IsDelayCooldown) m_timer->SetTimer(m_power->CooldownLeft(), CountdownInterval);
}

// Chooses what the number counts: a silence first, as in ShadeFor, then the cooldown. A cooldown
// that is left but not triggered matches no branch, and the timer stays as it was.
void PowerButton::UpdateCountdown() {
    if (const auto* silence = SilenceOf(*m_hero.Get()))
        ShowCountdown(silence->As<ICharacterEffectSilence>()->DurationLeft());
    else if (m_power->CooldownLeft() <= 0)
        m_timer->HideTimer();
    else if (m_power->IsCooldownTriggered)
        ShowCountdown(m_power->CooldownLeft());
}

void PowerButton::ShowCountdown(float seconds) {
    // A new countdown simply starts; only a correction to one that is showing plays the animation.
    if (!m_timer->IsShowing()) return m_timer->SetTimer(seconds, CountdownInterval);
    m_timer->UpdateTimer(seconds);
    PlayCountdownChange();
}

void PowerButton::PlayCountdownChange() {
    if (m_cooldownTimerAnimator && m_cooldownTimerAnimator->GetObject().IsActiveInHierarchy())
        m_cooldownTimerAnimator->Play("main_state");
}

void PowerButton::OnClick() {
    // The tests stop at the first failure. m_power must come before Use, which may dereference it.
    const bool isAccepted = m_power && IsBattlable(Session().SessionState()) && Use(PlayersInput());
    if (isAccepted) return PlayClick();
    Play(RefusalAnimationName);
    // A refused press brings up the word only if no foe is near and WordRest has passed since it
    // was last due to go.
    if (m_power && m_wordTime <= -WordRest && !SeesFoeNear(*Hero())) ShowWord(WordTime);
}

void PowerButton::ShowWord(float seconds) {
    if (!m_word) return;
    m_word->SetActive(true);
    m_wordTime = seconds;
}

void PowerButton::HideWord() {
    if (m_word) m_word->SetActive(false);
    // Hiding the word early starts the rest now: 2 becomes 0. A value already below 0 stays, so a
    // running rest doesn't begin again.
    m_wordTime = std::min(m_wordTime, 0.0f);
}

// ---- An ability

base::Ptr<AbilitySlot> AbilityBehaviour::PowerOf(CharacterHuman& hero) const {
    // An index past the hero's last ability gives null: if he has one ability, a button with index
    // 1 stays hidden.
    return m_abilityIndex < hero.Abilities.Count() ? hero.Abilities[m_abilityIndex].Get() : nullptr;
}

void AbilityBehaviour::Follow(AbilitySlot& power, ViewSubscriptions& to) {
    SetSprite(m_sprite, AssetPathProvider::CharacterEffect(power.EffectType()));
    // The cast relies on PowerOf, which takes the power from hero.Abilities. Cooldown and Use rely
    // on it too.
    auto& ability = static_cast<Ability&>(power);
    to.Add(ability.EventActivated, [this](Ability&) { OnActivated(); });
    to.Add(ability.EventCooldownChanged, [this](Ability&) { UpdateCountdown(); });
}

float AbilityBehaviour::Cooldown() const { return static_cast<const Ability&>(*Power()).Cooldown(); }

bool AbilityBehaviour::Use(InputController& input) {
    return input.WantActivateAbility(static_cast<Ability&>(*Power()));
}

// ---- The fatality

base::Ptr<AbilitySlot> FatalityBehaviour::PowerOf(CharacterHuman& hero) const {
    // Fatalities must be enabled and the mode must be multiplayer; otherwise the button stays
    // hidden even if the hero has a fatality.
    const bool isShown =
        Main().BattleController()->FatalityController->FatalityEnabled && IsMultiplayer(Session().BattleMode());
    return isShown ? hero.Fatality.Get() : nullptr;
}

void FatalityBehaviour::Follow(AbilitySlot& power, ViewSubscriptions& to) {
    auto& fatality = static_cast<Fatality&>(power);
    to.Add(fatality.EventActivated, [this](Fatality&) { OnActivated(); });
    to.Add(fatality.EventCooldownChanged, [this](Fatality&) { UpdateCountdown(); });
}

bool FatalityBehaviour::Use(InputController& input) { return input.ActivateFatality(); }

std::string FatalityBehaviour::About() const {
    return StringExt::SetMessageArgs(StringExt::Translate("lbl_control_fatality"), PowerButton::About());
}

void FatalityBehaviour::UpdateCountdown() {
    if (Fatality::HideCooldown())
        m_timer->HideTimer();
    else
        PowerButton::UpdateCountdown();
    // Plays even when the countdown is hidden or has only just started, cases that the base class
    // doesn't animate.
    PlayCountdownChange();
}

void FatalityBehaviour::ShowState(ActivationFailReason reasons) {
    PowerButton::ShowState(reasons);
    const bool isReady = reasons == ActivationFailReason{};
    m_activeDummy->SetActive(isReady);
    if (isReady && !m_isExplained) ExplainOnce();
}

/// Explains the fatality once and for all, as soon as the player has time to read it.
void FatalityBehaviour::ExplainOnce() {
    // With a foe near, m_isExplained stays false, so ShowState tries again in the next frame. Once
    // it is set, the preferences aren't read again by this button.
    if (SeesFoeNear(*Hero())) return;
    m_isExplained = true;
    auto& prefs = BX::Core::Engine::LocalPrefs();
    if (prefs.GetInt(ExplainedPref, 0) == 1) return;
    prefs.SetInt(ExplainedPref, 1);
    prefs.Save();
    ShowWord(2 * WordTime); // the player reads it for the first time
}

// ---- A glyph

void GlyphBehaviour::OnInit() {
    // Without m_pulsationGlyphStone the list of pictures stays empty and nothing pulses, even if
    // m_pulsationFrames has entries.
    if (m_pulsationGlyphStone) {
        m_pulsation.Pictures = m_pulsationFrames;
        m_pulsation.Pictures.Add(m_pulsationGlyphStone);
    }
    ActivatePulsation(false, true);
    GetObject().SetActive(false);
    FollowHero();
    Session().StartCollectionSessionInfoPlayer(ViewMethod<&GlyphBehaviour::OnPlayerAdded>(this),
                                               ViewMethod<&GlyphBehaviour::OnPlayerRemoved>(this));
    ViewSubscriptions::Add(m_subscriptions, Session().EventLocalSessionInfoChanged,
                           Method<&GlyphBehaviour::OnLocalSessionInfoChanged>(this));
}

void GlyphBehaviour::OnDeInit() {
    Session().StopCollectionSessionInfoPlayer(ViewMethod<&GlyphBehaviour::OnPlayerAdded>(this),
                                              ViewMethod<&GlyphBehaviour::OnPlayerRemoved>(this));
    m_hero.Stop();
}

void GlyphBehaviour::FollowHero() {
    m_hero.Start(
        [this](CharacterHuman& hero, ViewSubscriptions& to) {
            // Death and purification show on the button at once; other changes wait for the
            // regular refresh in Tick.
            to.Add(hero.EventDead, [this](Character&, const PunchInfo&) { Refresh(); });
            to.Add(hero.EventCharacterEffectChanged, [this](Punchable&, CharacterEffect& effect, bool) {
                if (effect.Offers<ICharacterEffectPurification>()) Refresh();
            });
            Refresh();
        },
        [this](CharacterHuman&) { Refresh(); }, PlayersHero::IsWatched);
}

void GlyphBehaviour::OnPlayerAdded(SessionInfoPlayer& player) {
    if (player.AccountID == Session().AccountID()) BindToLocket();
}

void GlyphBehaviour::OnPlayerRemoved(SessionInfoPlayer& player) {
    if (player.AccountID == Session().AccountID()) UnsetGlyph();
}

/// The viewer of a replay has selected another player.
void GlyphBehaviour::OnLocalSessionInfoChanged() {
    // Hero and glyph both belong to the former player, so both are bound again. Refresh comes last
    // because SetGlyph sets neither the progress bar nor the mask.
    m_hero.Stop();
    FollowHero();
    BindToLocket();
    Refresh();
}

void GlyphBehaviour::BindToLocket() {
    // Comes first so that each early return leaves the button hidden and free of old
    // subscriptions. Slots count from 0, so slot 3 of a locket with 3 places shows nothing, and
    // neither does an empty place or a glyph without charges.
    UnsetGlyph();
    const auto* account = Session().PlayersGameplayInfo.Find(Session().AccountID());
    if (!account || m_slotIndex >= (*account)->Locket.Count()) return;
    const auto& glyph = (*account)->Locket[m_slotIndex];
    if (glyph && glyph->GlyphDesc.Count != 0) SetGlyph(*glyph);
}

// Expects UnsetGlyph to have run, as in BindToLocket: subscriptions are added to m_glyphEvents, so
// those of a former glyph would remain.
void GlyphBehaviour::SetGlyph(Glyph& glyph) {
    m_glyph = &glyph;
    SetSprite(m_glyphSprite, AssetPathProvider::GlyphIcon(glyph.GlyphDesc.BalanceID));
    const std::string stone = AssetPathProvider::GlyphStone(glyph.GlyphDesc.ActivityType());
    SetSprite(m_glyphStone, stone);
    if (m_pulsationGlyphStone) SetSprite(m_pulsationGlyphStone, stone);
    ShowCount();
    GetObject().SetActive(true);
    ViewSubscriptions::Add(m_glyphEvents, glyph.EventActivated, Method<&GlyphBehaviour::OnActivated>(this));
    // The click is subscribed and cleared together with the glyph, so OnClick can use m_glyph
    // without a null check.
    m_glyphEvents.Add(Control()->EventClick, Method<&GlyphBehaviour::OnClick>(this));
}

void GlyphBehaviour::UnsetGlyph() {
    m_glyphEvents.Clear();
    m_glyph = nullptr;
    GetObject().SetActive(false);
}

void GlyphBehaviour::OnActivated(Glyph& glyph) { glyph.GlyphDesc.Count == 0 ? UnsetGlyph() : ShowCount(); }

void GlyphBehaviour::ShowCount() {
    const std::string count = base::ToText(m_glyph->GlyphDesc.Count);
    m_glyphsCount->SetText(count);
    const std::string deed = TextProvider::GetGlyphLevelDescription(m_glyph->EffectType, m_glyph->Level);
    Explain(m_name, m_about, TextProvider::Get(ProductType::Glyph, m_glyph->EffectType),
            StringExt::SetMessageArgs(StringExt::Translate("lbl_glyph_left"), deed, count));
    // A glyph may be bound in the middle of its cooldown, so the timer starts from the time left.
    const float left = m_glyph->CooldownLeft();
    if (left > 0)
        m_timer->SetTimer(left, CountdownInterval);
    else
        m_timer->HideTimer();
}

void GlyphBehaviour::Tick() {
    if (engine::Time::Game() >= m_nextUpdateTime) Refresh();
    // Asked each frame, while the progress bar and the mask change only in Refresh.
    ActivatePulsation(m_glyph && m_glyph->CanActivate() && m_glyph->IsUsefulActivate(), false);
    m_pulsation.Tick(m_pulsationPeriod);
}

void GlyphBehaviour::Refresh() {
    // A refresh caused by an event also puts off the regular one: after one at game time 12, the
    // next is due at 12.1.
    m_nextUpdateTime = engine::Time::Game() + m_updateTimer;
    const float left = m_glyph && m_glyph->GlyphDesc.Count > 0 ? m_glyph->CooldownLeft() : 0;
    // The test also covers a missing glyph, for which `left` is 0, so m_glyph isn't touched then.
    // With 3 s left of a 12 s cooldown the bar stands at 0.25.
    m_timerProgressBar->SetValue(left > 0 ? left / m_glyph->Cooldown : 0);
    const bool isUsable = m_hero.Get() && !m_hero.Get()->Dead() && m_glyph &&
                          !HasAnyFlag(m_glyph->CantActivateReason(), ActivationFailReason::DisabledGlyphButtonMask) &&
                          !m_glyph->IsWasted();
    m_availabilityMask->GetObject().SetActive(!isUsable);
}

void GlyphBehaviour::OnClick() {
    const auto hero = m_hero.Get();
    // A press that can't count is dropped without a sign, unlike the refusal animation of
    // PowerButton. In a replay the hero is only watched.
    if (!IsBattlable(Session().SessionState()) || Main().IsReplay() || !hero || hero->Dead() ||
        !m_glyph->CanActivate() || m_glyph->IsWasted())
        return;
    BattleClient().ActivateGlyph(*m_glyph, GlyphActivateDesc(*m_glyph->Effect, *hero, m_slotIndex));
}
