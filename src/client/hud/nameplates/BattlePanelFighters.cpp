#include "app/texts/StringExt.h"
#include "base/Text.h"
#include "client/hud/nameplates/BattlePanel.h"
#include "client/hud/nameplates/PlateSpacing.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffect.h"
#include "game/effects/kinds/Stances.h"
#include "ui/manager/UIManager.h"

namespace {

std::string TranslateMessage(std::string_view name, const char* suffix) {
    return StringExt::Translate(base::ToLower(name) + suffix);
}

/// Messages for other effects would only clutter the screen.
bool HasMessage(CharacterEffectType type) {
    using enum CharacterEffectType;
    static const std::set<CharacterEffectType> types{Counterblow,
                                                     Dodging,
                                                     AccelerationEagerness,
                                                     AccelerationMasterHit,
                                                     Parry,
                                                     Stealthiness,
                                                     BackstabPoison,
                                                     FearWave,
                                                     VulnerabilityFearWave,
                                                     Rush,
                                                     AccelerationJerk,
                                                     StunStunning,
                                                     GuardSpirit,
                                                     ValiantSpiritAreaBuff,
                                                     Hawkeye,
                                                     Provocation,
                                                     Lightning,
                                                     AccelerationReap,
                                                     AccelerationShieldBash,
                                                     Life01,
                                                     Life02,
                                                     Life03,
                                                     Attack01,
                                                     Defence01,
                                                     Stun01,
                                                     Ability01,
                                                     Radar01,
                                                     Wind01,
                                                     Ability02,
                                                     Irrepressible,
                                                     StunStun01,
                                                     Shell01,
                                                     Purify01,
                                                     ViscosityAreaSlow01,
                                                     Greed01,
                                                     DoctorAreaHeal,
                                                     Valhalla,
                                                     Lightning01,
                                                     Dew,
                                                     SilenceArea01};
    return types.contains(type);
}

/// The number of consecutive hits while the ability "BladeMaster" is active, which only Eogan has; otherwise 0.
int32_t BladeMasterHits(const Character& attacker) {
    int32_t hits = 0;
    for (const auto& effect : attacker.CharacterEffects) {
        if (const auto* buff = dynamic_cast<const CharacterEffectBladeMasterBuff*>(effect.Get())) return buff->HitCount;
        if (effect->CharacterEffectType() == CharacterEffectType::BladeMaster) hits = 1; // the first hit: no buff yet
    }
    return hits;
}

const auto& Colors() { return UIManager::Instance().ColorSettings(); }

}

void BattlePanel::AddCharacter(CharacterRenderer& renderer) {
    CharacterPlates& fighter = m_characterPlates[&renderer];
    CharacterHuman& character = renderer.Character();
    const auto subscribe = [&fighter](auto& event, auto handler) { fighter.Events.Add(event, std::move(handler)); };
    subscribe(character.EventDead, [tag = renderer.TagHealthBar](Character&, const PunchInfo&) {
        if (tag) tag->SetActive(false);
    });
    subscribe(character.EventChangeSoul, [this, &renderer](Character&, bool) {
        RemovePlate(std::exchange(m_characterPlates[&renderer].HealthBar, nullptr));
        MakeHealthBar(renderer);
    });
    subscribe(character.EventTakeHit, [this, &renderer](Punchable&, base::Ptr<const PunchInfo> punch) {
        if (punch) OnTakeHit(renderer, *punch);
    });
    subscribe(character.EventCharacterEffectChanged,
              [this, &renderer](Punchable&, CharacterEffect& effect, bool isAdded) {
                  OnEffectChanged(renderer, effect, isAdded);
              });
    subscribe(character.EventAttackMissed, [this, &renderer](Character&, MissType type) {
        CreateHealthChangePlate(TranslateMessage(base::EnumText(type), "_miss_type_message"), renderer,
                                Colors().GetCharacterEffectTrigger());
    });
    if (!character.IsRegistered()) return; // the character has died, and only its body is left
    subscribe(character.HealthController->EventHealthChange,
              [this, &renderer](HealthController&, float change, base::Ptr<const PunchInfo> punch) {
                  OnHealthChanged(renderer, change, punch);
              });
    MakeHealthBar(renderer);
}

void BattlePanel::RemoveCharacter(CharacterRenderer& renderer) {
    if (const auto found = m_characterPlates.extract(&renderer); !found.empty()) RemovePlate(found.mapped().HealthBar);
    if (!renderer.TagFlag) return;
    for (const auto& plate : renderer.TagFlag->GetAllInChildren<HealthChangePlate>(engine::Inactive::Included))
        // Returned to the pool before the character is destroyed with its children.
        plate->RemoveBehaviour(/*immediate*/ true);
}

void BattlePanel::MakeHealthBar(CharacterRenderer& renderer) {
    if (renderer.Character().ViewType == CharacterViewType::Priest) return; // priests can't be hurt
    CharacterPlates& fighter = m_characterPlates[&renderer];
    fighter.HealthBar = MakePlate(m_healthBarPath, renderer.TagHealthBar);
    fighter.BarWidget = fighter.HealthBar->GetInChildren<CharacterHealthBarBehaviour>(engine::Inactive::Included);
    fighter.BarWidget->SetCharacter(renderer);
}

/// The bar of the player's hero stays where it is. The target's bar is placed next, and then the others, the nearest
/// first. Bars that would cover the hero's or the target's bar are hidden, and so are bars that would have to move far
/// above their characters.
void BattlePanel::SpaceHealthBars() {
    const auto& camera = CameraManager::Instance()->MainCamera;
    if (!camera) return;
    m_bars.clear();
    for (const auto& [renderer, fighter] : m_characterPlates)
        if (fighter.BarWidget && fighter.BarWidget->GetObject().IsActiveInHierarchy())
            m_bars.push_back(
                {fighter.BarWidget.Get(),
                 renderer->Character().IsLocalPlayer() ? -1
                 : fighter.BarWidget->IsPlayerTarget()
                     ? 0
                     : Vector3f::Distance(camera->GetObject().Position(), fighter.BarWidget->GetObject().Position())});
    std::ranges::sort(m_bars, {}, &Bar::Distance);
    m_barAreas.clear();
    for (const Bar& bar : m_bars) m_barAreas.push_back(bar.Widget->ScreenAreaOn(*camera));
    const auto firstOther = std::ranges::find_if(m_bars, [](const Bar& bar) { return bar.Distance > 0; });
    const auto importantAreas = std::span(m_barAreas).first(size_t(firstOther - m_bars.begin()));
    for (engine::Rect& area : std::span(m_barAreas).subspan(importantAreas.size()))
        if (std::ranges::any_of(importantAreas,
                                [&](const engine::Rect& important) { return Overlaps(important, area); }))
            area.Max = area.Min; // an empty area hides the bar
    KeepApart(m_barAreas);
    for (size_t i = 0; i < m_bars.size(); i++) m_bars[i].Widget->MoveTo(m_barAreas[i], *camera);
}

// ---- Rising numbers and texts

/// The player's hero has one plate, and all other characters share one: more would hide the fight. The shared plate
/// prefers losses, and then the hero's target. It rises from a character's head (animation 0). The hero's plate falls
/// to the feet (animation 1), since the player sees the target above the hero's head.
void BattlePanel::CreateHealthChangePlate(std::string text, CharacterRenderer& renderer, engine::Color color) {
    if (!ArePlatesShown()) return;
    const auto& fighters = *CharactersRenderer::Instance();
    const CharacterRenderer* const hero = fighters.PlayerRenderer().Get();
    const bool isHero = hero == &renderer, isTarget = fighters.PlayerTarget() == &renderer,
               isLoss = text.starts_with('-');
    if (!renderer.IsRenderVisible() || (hero && !isHero && !isTarget && !isLoss)) return;
    if (HealthChangePlate* const plate = AcquirePlate(isHero ? m_heroText : m_enemyText, 2 * isLoss + isTarget))
        plate->SetMessage(std::move(text), renderer, std::min<int32_t>(isHero, m_maxHealthPlateAnimsCount - 1), color);
}

/// Null while a text with a higher weight is shown.
HealthChangePlate* BattlePanel::AcquirePlate(LastText& text, int32_t weight) {
    if (text.IsShown()) {
        if (text.Weight > weight) return nullptr;
        text.Plate->RemoveBehaviour(/*immediate*/ true);
    }
    HealthChangePlate& plate = m_plates->GetFromPool();
    for (LastText* const last : {&m_heroText, &m_enemyText}) // the plate may have shown one of these texts before
        if (last->Plate.Get() == &plate) *last = {};
    text = {plate, weight};
    AddBehaviours(plate.GetObject());
    return &plate;
}

/// Shows the damage that the player's hero deals or takes, and how the hero and its target heal.
void BattlePanel::OnHealthChanged(CharacterRenderer& renderer, float change, base::Ptr<const PunchInfo> punch) {
    const auto rounded = int32_t(change > 0 ? std::ceil(change) : std::floor(change));
    if (rounded == 0) return;
    if (rounded < 0 && punch) {
        const base::Ptr<const Character> player = GameProgram().Session()->GetLocalPlayer();
        if (!player || (player != &renderer.Character() && player != punch->m_enemy)) return;
    }
    const bool isOwnLoss = rounded < 0 && renderer.Character().IsLocalPlayer();
    CreateHealthChangePlate(base::ToText(rounded), renderer,
                            isOwnLoss ? m_ownLossColor : Colors().GetHealthChangedColor(change));
}

void BattlePanel::OnTakeHit(CharacterRenderer& renderer, const PunchInfo& punch) {
    if (punch.m_damageDone == 0 && punch.m_absorbedAmount > 0)
        CreateHealthChangePlate(
            base::Format("{0} -{1}", StringExt::Translate("absorbed_effect"), int32_t(punch.m_absorbedAmount)),
            renderer, Colors().GetAbsorbedEffect());
    if (punch.m_beBlocked && !punch.HasFlag(PunchInfoFlags::ReplaceBlockingReaction))
        CreateHealthChangePlate(StringExt::Translate("be_blocked_effect"), renderer, Colors().GetBlockedEffect());
    const auto attacker = punch.m_enemy;
    if (!attacker || !attacker->IsLocalPlayer() || attacker->ViewType != CharacterViewType::Eogan ||
        punch.m_attackTaskId <= 0) // thrown weapons and effects hit without an attack task
        return;
    if (const int32_t hits = BladeMasterHits(*attacker))
        CreateHealthChangePlate(StringExt::SetMessageArgs(StringExt::Translate("blade_master_hit_count_format"), hits),
                                renderer, {});
}

// ---- Effects

void BattlePanel::OnEffectChanged(CharacterRenderer& renderer, CharacterEffect& effect, bool isAdded) {
    const CharacterEffectType type = effect.CharacterEffectType();
    if (!HasMessage(type)) return;
    auto& effectSubscriptions = m_characterPlates[&renderer].Effects;
    effectSubscriptions.erase(&effect);
    if (!isAdded) return;
    if (auto* animated = effect.As<ICharacterEffectAnimated>()) {
        effectSubscriptions[&effect].Add(
            animated->EventStartCharacterTask,
            [this, &effect](ICharacterEffectAnimated&, CharacterTask&) { OnStartCharacterTask(effect); });
        // Animated effects are announced when their animation starts. These two are announced now, too, since they are
        // active for a while before an attack triggers the animation.
        if (type != CharacterEffectType::Counterblow && type != CharacterEffectType::Dodging) return;
    }
    ShowEffect(renderer, effect, Colors().GetCharacterEffect());
}

void BattlePanel::OnStartCharacterTask(const CharacterEffect& effect) {
    const auto owner = effect.Owner();
    if (!owner || !owner->IsLocalPlayer()) return;
    if (const auto renderer = CharactersRenderer::Instance()->GetRenderer<CharacterRenderer>(*owner))
        ShowEffect(*renderer, effect, Colors().GetCharacterEffectTrigger());
}

void BattlePanel::ShowEffect(CharacterRenderer& renderer, const CharacterEffect& effect, engine::Color color) {
    CreateHealthChangePlate(TranslateMessage(base::EnumText(effect.CharacterEffectType()), "_message"), renderer,
                            color);
}
