/// Takes pictures of the player's village with its screens, but without servers:
///
///     tools/pictures home 2                         after two seconds
///     tools/pictures home 960x720 2                 on a display of this size
///     tools/pictures home 1 Smithy 2 Knorr 2 out 1  inside buildings, and outside again
///     tools/pictures home 1 tap:640,360 2 +pad:A 1  after some input, see InputScript.h
///     tools/pictures home 1 ClanHall 2 clan 1       as a member of a clan
///     tools/pictures home 1 upgrade 2               while all buildings are being upgraded
///     tools/pictures home beautiful 2               in this quality: fast, balanced, beautiful
///     LEVEL=10 tools/pictures home 2                with all buildings at that level

#include "client/battle/WholeBattle.h"
#include "client/clans/ClanController.h"
#include "client/presentation/village/VillageRenderer.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/render/DrawingTest.h"
#include "pictures/InputScript.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

#include <iostream>

namespace {

struct HomePictures : ClientProgram {
    explicit HomePictures(Vector2i size) : ClientProgram(size) {
        Village.StartsBattles = false;
        if (const int level = EnvironmentNumber("LEVEL", 0)) {
            m_name = "_level" + std::to_string(level);
            Village.ChangeVillage = [level](VillageSessionDesc& session) { SetLevel(session.VillageDesc, level); };
        }
        while (!IsVillageShown()) {
            if (!Errors.empty()) throw base::Exception(Errors.front());
            Step();
            ResetLevelTasks();
        }
    }

    void HandleArgument(const std::string& argument) {
        auto& buildings = *VillageRenderer::Instance()->VillageBuildingsRenderer;
        if (std::isdigit(argument[0])) {
            for (double seconds = std::stod(argument); seconds > 0; seconds -= 1.0 / 30) Step();
            return Write();
        }
        if (argument == "clan") {
            PlayerClans().CurrentClan.emplace();
            return PlayerClans().EventOnClanRefresh.SafeInvoke();
        }
        if (TrySetQuality(argument)) return;
        m_name += "_" + argument;
        if (argument == "upgrade") return UpgradeAll();
        if (argument == "out")
            buildings.HideActiveBuilding(/*switchToMainCamera*/ true);
        else if (const auto building = base::TryParseEnum<VillageBuildingType>(argument))
            buildings.ShowVillageBuilding(*building);
        else if (argument.starts_with("tap:"))
            Play({"+finger:" + argument.substr(4), "-finger:" + argument.substr(4)});
        else
            Play(InputScript::SplitPress(argument));
    }

private:
    /// The level of the great hall depends on the player's own level.
    static void SetLevel(VillageDesc& village, int32_t level) {
        const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
        const int32_t playerLevel = balance.GeneralSettings->GreatHallVillageLevelRequirements[level - 1];
        village.BattlePoints = balance.GetPlayerLevelDesc(playerLevel)->NeededPoints;
        StoredVillage::SetLevels(village, level);
    }

    static bool TrySetQuality(const std::string& name) {
        constexpr std::array Qualities{"fast", "balanced", "beautiful"};
        const auto found = std::ranges::find(Qualities, name);
        if (found == Qualities.end()) return false;
        QualityManager& quality = QualityManager::Instance();
        quality.SetPendingSettings(quality.AvailableSettings()[int32_t(found - Qualities.begin())]);
        quality.ApplyPendingSettings();
        return true;
    }

    static void UpgradeAll() {
        ::Village().ChangeResourceCount(ResourceType::Silver, 1'000'000, ResourceChangeReason::VillageInit);
        for (const auto& [type, exterior] : VillageRenderer::Instance()->VillageBuildingsRenderer->ExteriorRenderers())
            if (exterior->VillageBuilding().IsUpgradeAvailable()) exterior->VillageBuilding().StartUpgrade();
    }

    /// Resets the tasks for reaching a level. Otherwise a board would announce each completed one.
    static void ResetLevelTasks() {
        if (!HasVillage()) return;
        for (const auto& [id, task] : PlayerTasks().NotificationTask()) task->Progress.CurrentScore = 0;
    }

    void Play(const std::vector<std::string>& moves) {
        for (const std::string& move : moves) {
            InputScript::Perform(move);
            Step();
            Step();
        }
    }
    void Write() {
        std::string name = "build/pictures/home" + m_name + "_" + std::to_string(++m_count) + ".png";
        std::ranges::replace(name, ':', '_');
        engine::DrawingTest::SavePicture(engine::Drawing::Current().ReadScreen(), name);
        std::cout << name << std::endl;
    }

    std::string m_name;
    int m_count = 0;
};

}

int main(int count, char** arguments) {
    Vector2i size;
    const bool hasSize = count > 1 && std::sscanf(arguments[1], "%dx%d", &size.X, &size.Y) == 2;
    HomePictures home(hasSize ? size : Vector2i{1280, 720});
    for (int i = hasSize ? 2 : 1; i < count; ++i) home.HandleArgument(arguments[i]);
    std::_Exit(0); // without shutting down the village
}
