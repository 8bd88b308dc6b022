#pragma once

#include "app/benchmark/BenchmarkManager.h"
#include "app/utils/FPSCounter.h"
#include "core/utils/ITickable.h"
#include "tutorial/steps/TutorialScreenPlayer.h"
#include "ui/texts/ZRText.h"

/// Plays the tutorial screen of benchmark battles, in which the player tries other quality settings.
class BenchmarkManager final : public ZR_Client::Shared::BenchmarkManager, public BX::Core::ITickable {
public:
    static constexpr const char* BenchmarkScreenPath = "templates/benchmark/benchmark_lindisfarne";

    engine::Routine<> LoadBenchmarkAsync() override;
    void Tick() override;
    RECORD(BenchmarkManager)

protected:
    void Init() override;
    void DeInit() override;

private:
    void OnClientGameShown();
    void UnloadBenchmarkScreen();

    engine::Handle<TutorialScreenPlayer> _benchmarkScreen;
    Subscriptions m_subscriptions;
};

/// Shows the number of frames per second.
class BenchmarkFrameRate final : public UIBehaviourBase {
public:
    void OnInit() override;
    void Tick() override { m_counter.Tick(); }
    RECORD(BenchmarkFrameRate)

private:
    void Show() const;

    engine::Handle<ZRText> m_label;
    FPSCounter m_counter{0.5f};
};

/// Asks whether to keep the settings, and returns the player to the village.
class BenchmarkConfirmationTutorialAction final : public TutorialAction {
    RECORD(BenchmarkConfirmationTutorialAction)

private:
    void OnShown() override;
    void Answer(bool isConfirmed);
    engine::Routine<> ConfirmationRoutine(bool isConfirmed);
};
