#pragma once

#include "TempFolder.h"
#include "WaitUntil.h"
#include "app/launch/Launcher.h"
#include "app/singletons/TickableManager.h"
#include "engine/Headless.h"
#include "engine/device/DeviceStore.h"
#include "engine/device/Folders.h"
#include "engine/routine/MainThreadWork.h"

/// A launcher that launches nothing.
class PlainLauncher : public Vevozu::Engine::Launcher {
protected:
    using Task = Duskel::Async::Task<>;
    void InitStaticSettings() override {}
    Task HandleLaunch() override { return {}; }
    Task CreateMainManagerAsync() override { return {}; }
    Task WhenReadyToRestart() override { return {}; }
    Task DisposeMainManagerAsync() override { return {}; }
    Task QuitApplicationAsync() override { return {}; }
    void AppendApplicationInfo(std::string&) override {}
};

/// The program with a launcher, no window, and its own data folder. Loading takes the same number of frames in every
/// run.
template <class L> struct Program : private TempFolder {
    Program() {
        engine::Folders::MakePersistentData();
        engine::MainThreadWork::IsDeterministic = true;
        Application.emplace(engine::ApplicationOptions{.IsHeadless = true});
    }
    ~Program() {
        Application.reset();
        engine::MainThreadWork::IsDeterministic = false;
        BX::Core::Engine::TickableManager::Enabled = true; // a failed launch leaves it off
        engine::Folders::PersistentData = m_previousDataFolder;
    }

    void Start() { engine::Scene::Create("Launcher").Add<L>(); }
    void Step() { Application->Step(0.02); }
    /// If the program ends early, throws the error that ended it.
    template <class F> void StepUntil(F condition) {
        const auto proceed = [&] {
            if (engine::Application::IsQuitting()) throw base::Exception("The program has ended. " + m_firstError);
            Step();
        };
        WaitUntil(std::move(condition), proceed, std::chrono::minutes(5));
    }
    void WaitUntilLaunched() {
        StepUntil([] { return ZRApplication::Launched(); });
    }

private:
    const std::filesystem::path m_previousDataFolder =
        std::exchange(engine::Folders::PersistentData, *this / "rimehold");
    engine::DeviceStore m_settings{engine::Folders::PersistentData};
    std::string m_firstError; // the first error of a frame, which ends the program
    const base::Unhandled::Subscription m_errorSubscription =
        base::Unhandled::Subscribe([this](base::UnhandledKind kind, const std::exception_ptr& error) {
            if (kind == base::UnhandledKind::Frame && m_firstError.empty()) m_firstError = base::ErrorText(error);
        });

public:
    std::optional<engine::Application> Application;
};
