/*
 * Creates and frees the developer menu, builds its top level and supplies the conditions that
 * other menus use. The game reaches it through DeveloperMenuProxy, and Init then adds the submenus
 * in the order they appear. OnFrame carries out the crashes that items have requested.
 */
#include "devtools/menus/ZRDebugMenu.h"

#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "ui/diagnostics/IDeveloperMenu.h"

#include <thread>

DESCRIBE(ZRDebugMenu, Base<engine::Component>, _backgroundHeight, _backgroundWidth, _contentPaddingX, _contentPaddingY,
         _contentHeight, _contentWidth, _scrollbarWidth, _buttonHeight, _buttonWidth, _buttonFontSizeFactor,
         _labelFontSizeFactor, m_hideButton, m_position, m_size, m_serverSettingsContainer, _attackBlockRules,
         _testBundleUrls, _shadersForWarmup)

namespace {
/// Registered from the start of the program, so that the game can call Open, which creates the menu.
class DeveloperMenuProxy final : public IDeveloperMenu {
    void Open() override { ZRDebugMenu::InitInstance(); }
    void Close() override { ZRDebugMenu::FreeInstance(); }
    void OnLogin(bool isDeveloper) override {
        // Does nothing if the menu hasn't been opened. Otherwise a player who isn't a developer
        // loses it, unless it is for everybody.
        if (auto* const menu = ZRDebugMenu::TryInstance()) menu->SetOn(isDeveloper || menu->IsForAllPlayers());
    }
    bool IsPositionOverMenu(Vector2f point) const override { return ZRDebugMenu::IsPositionOverMenu(point); }

    BX::Core::Registered<IDeveloperMenu> m_registered{*this};
};
DeveloperMenuProxy developerMenuProxy;

GameState State() {
    // Before MainManager exists the state counts as Connecting, so the village conditions are
    // simply false.
    return MainManager::Inited() ? MainManager::Instance()->CurrentGameState() : GameState::Connecting;
}
}

bool ZRDebugMenu::InBattleValidator() { return IsBattle(State()); }
bool ZRDebugMenu::InVillageValidator() { return State() == GameState::Village; }
bool ZRDebugMenu::InVillageOrTutorialValidator() {
    return InVillageValidator() || State() == GameState::TutorialBattle;
}

BattleRenderer& ZRDebugMenu::GetBattleRenderer() {
    if (auto* const battle = BattleRenderer::TryInstance()) return *battle;
    throw base::InvalidOperationException("No battle is shown.");
}

void ZRDebugMenu::Init() {
    DebugMenu::Init();
    // Has to be read before OnLogin can call SetOn, while IsOn still reflects the template.
    m_isForAllPlayers = IsOn();
    m_registered.emplace(*this);
    AddServerMenu(*m_root);
    AddBattleMenu(*m_root);
    AddVillageMenu(*m_root);
    AddMiscMenu(*m_root);
    BuildExit();
}

void ZRDebugMenu::DeInit() {
    m_registered.reset();
    DebugMenu::DeInit();
}

const BXList<base::Ref<ServerSettings>>& ZRDebugMenu::Servers() const {
    // Static because the function returns a reference, which must stay valid after the call.
    static const BXList<base::Ref<ServerSettings>> none;
    return m_serverSettingsContainer ? m_serverSettingsContainer->ServerSettings() : none;
}

void ZRDebugMenu::SortServers() {
    if (m_serverSettingsContainer) m_serverSettingsContainer->Sort();
}

void ZRDebugMenu::OnFrame() {
    // The flag is cleared before the throw, so one request gives one exception even if the game
    // survives it.
    if (std::exchange(m_doCrash, false)) throw base::Exception("Test exception");
    // Adds about 4 MB in every frame and keeps it, since this flag stays set.
    if (_doMemoryCrash) _arrays.Add(std::vector<int32_t>(1'000'000, 1)); // filled, or it wouldn't really be allocated
    while (_doInfiniteCycle) std::this_thread::sleep_for(std::chrono::seconds(1));
}
