#include "client/hud/feed/HUDMessageVariants.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/hud/feed/HUDMessageContainer.h"
#include "core/utils/Singleton.h"
#include "engine/template/Instantiate.h"
#include "engine/ui/Image.h"

using BX::Core::SingletonManual;
using ZR_Client::Utils::StringUtils;

DESCRIBE(HUDMessageWithTimerBase, Base<HUDMessage>)
DESCRIBE(HUDMessageWithTimer, Base<HUDMessageWithTimerBase>)
DESCRIBE(HUDMessageWithTimerExtended, Base<HUDMessageWithTimerBase>, m_importantColor)
DESCRIBE(HUDMessageWithResourceIcon, Base<HUDMessage>, m_goldDummy, m_goldCounter, m_silverDummy, m_silverCounter,
         m_materialDummy, m_materialCounter, m_runeDummy, m_runeCounter)
DESCRIBE(HUDMessageKillWithThorHammer, Base<HUDMessageWithResourceIcon>, _flyEffectOverride, _flyEffectAnimation)
DESCRIBE(HUDMessageDrakkarBurned, Base<HUDMessage>, m_drakar)
DESCRIBE(HUDMessageOnKeyFound, Base<HUDMessage>, m_movedKeyIcon)

// ---- Countdowns

void HUDMessageWithTimerBase::StartTimer(float seconds) {
    m_targetTimerTime = Now() + seconds;
    m_localizedTextWithoutTimerValue = Text();
    ShowTime(int32_t(seconds));
}

void HUDMessageWithTimerBase::Tick() {
    HUDMessage::Tick();
    if (CurrentState() == State::Showing) ShowTime(std::max(int32_t(SecondsLeft()), 0));
}

void HUDMessageWithTimerBase::ShowTime(int32_t seconds) {
    SetText(base::Replace(m_localizedTextWithoutTimerValue, "{timer_value}", TimerText(seconds)));
}

void HUDMessageWithTimer::SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) {
    HUDMessage::SetInfo(settings, std::move(args));
    const auto* timer = ArgsAs<HUDMessageWithTimerArgs>();
    if (!timer) return;
    const float timeLeft = std::max(timer->LifeTime - (Now() - timer->CreationTime), 0.0f);
    SetLifeTime(timeLeft);
    StartTimer(timeLeft);
}

void HUDMessageWithTimerExtended::SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) {
    HUDMessage::SetInfo(settings, std::move(args));
    const auto* timer = ArgsAs<HUDMessageWithTimerExtendedArgs>();
    if (!timer) return;
    m_importantTime = timer->ImportantTime;
    const float timeLeft = std::max(timer->TimeLeftToEnd - (Now() - timer->CreationTime), 0.0f);
    SetLifeTime(timeLeft + timer->LifeAfterTimerEnded);
    StartTimer(timeLeft);
}

std::string HUDMessageWithTimerExtended::TimerText(int32_t secondsLeft) const {
    const std::string number = base::ToText(secondsLeft);
    if (SecondsLeft() >= m_importantTime) return number;
    return StringUtils::GetStringColorRepresentation(m_importantColor) + number + "^CFFFFFFFF"; // white again
}

// ---- Gains and losses

void HUDMessageWithResourceIcon::SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) {
    HUDMessage::SetInfo(settings, std::move(args));
    static const HUDMessageWithResourceIconArgs none;
    const auto* arguments = ArgsAs<HUDMessageWithResourceIconArgs>();
    const auto& counts = arguments ? *arguments : none;
    const auto show = [](const auto& group, const auto& counter, int32_t count) {
        group->SetActive(count != 0);
        if (count != 0) counter->SetText(StringUtils::ToSignedString(count));
    };
    show(m_goldDummy, m_goldCounter, counts.GoldCount);
    show(m_silverDummy, m_silverCounter, counts.SilverCount);
    show(m_materialDummy, m_materialCounter, counts.MaterialCount);
    show(m_runeDummy, m_runeCounter, counts.RuneCount);
}

void HUDMessageKillWithThorHammer::SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) {
    HUDMessageWithResourceIcon::SetInfo(settings, std::move(args));
    if (_flyEffectAnimation) _flyEffectAnimation->GetObject().SetActive(m_isNeedFlyValorEffect);
}

void HUDMessageDrakkarBurned::SetInfo(const HUDMessageSettings& settings, base::Ref<const HUDMessageArgs> args) {
    HUDMessage::SetInfo(settings, std::move(args));
    const auto* burned = ArgsAs<HUDMessageDrakkarBurnedArgs>();
    m_isNeedFlyDrakarEffect = burned && burned->IsPlayerBurned;
    m_drakar->SetActive(m_isNeedFlyDrakarEffect);
}

void HUDMessageDrakkarBurned::PlayValorFlyEffect() {
    // Two copies of the gains fly to different places: one without the ship, the other without the valor.
    FlyValor(/*hiddenChild*/ m_drakar, "effect_score");
    if (const auto score = Score(); m_isNeedFlyDrakarEffect && score)
        Fly(score->DrakkarFlight(), /*hiddenChild*/ m_valorSceneObject, "effect_score");
}

void HUDMessageOnKeyFound::OnCurrentStateChanged() {
    HUDMessage::OnCurrentStateChanged();
    const auto receiver = SingletonManual<IKeyIconReceiver>::Instance();
    if (CurrentState() != State::FadingOut || !receiver || !m_rightIcon) return;
    // The flying icon is only scaled like m_rightIcon if both have the same parent.
    engine::SceneObject& icon = engine::Instantiate(*m_movedKeyIcon, {.Parent = m_rightIcon->GetObject().Parent(),
                                                                      .Position = m_rightIcon->GetObject().Position()});
    icon.SetActive(true);
    receiver->EnableKeyIcon(icon);
    m_rightIcon->GetObject().SetActive(false);
}
