/*
 * Tracks whether the scene archives behind an arena card are on the device and shows the progress
 * while they load. Init() binds the loader to one card and subscribes to the asset bundle events.
 * UsesArchive() then filters these by the card's lock and arena, and UpdateLoaded() derives the
 * state again and raises EventLoadingStateChanged.
 */
#include "screens/queue/ArenaViewLoader.h"

#include "app/assets/AssetBundleManager.h"
#include "app/texts/Numbers.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "game/data/metagame/BattleResults.h"

DESCRIBE(ArenaViewLoader, Base<UIBehaviour>, _downloadingSceneObject, _downloadingLabel, _downloadingProgressBar)

static const BXDictionary<ArenaType, std::string>& ArenaPathes() {
    // Built on the first call and kept, so arenas enabled later don't get a path. A path is the
    // folder, the arena's name in lower case and the suffix.
    static const auto paths = [] {
        BXDictionary<ArenaType, std::string> all;
        for (const ArenaType arena : ZR::MetagameService::ArenaTypesEnabled())
            all.Add(arena, ArenaViewLoader::SceneFolder + base::ToLower(base::EnumText(arena)) + "_optimized");
        return all;
    }();
    return paths;
}

const std::string& ArenaViewLoader::ArenaPath(ArenaType arena) { return ArenaPathes()[arena]; }

static bool IsDownloaded(const std::string& archive) {
    return AssetBundleManager::Instance().IsAssetBundleLoaded(archive);
}

void ArenaViewLoader::Init(ArenaViewBase& card) {
    Init();
    m_card = card;
    if (card.LockReason() != ArenaLockReason{}) UpdateLoaded(); // the events only update unlocked cards
    auto& archives = AssetBundleManager::Instance();
    m_subscriptions.Add(archives.EventStartAssetBundleLoading, Method<&ArenaViewLoader::OnArchiveChanged>(this));
    m_subscriptions.Add(archives.EventFinishAssetBundleLoading, Method<&ArenaViewLoader::OnArchiveChanged>(this));
    m_subscriptions.Add(archives.EventUpdateAssetBundleLoading, [this](const std::string& archive, float progress) {
        if (UsesArchive(archive)) ShowProgress(progress);
    });
}

bool ArenaViewLoader::UsesArchive(const std::string& archive) const {
    // Cards of disabled arenas carry a lock, so this return also keeps them away from ArenaPath(),
    // which throws for them.
    if (m_card->LockReason() != ArenaLockReason{}) return false;
    if (const auto arenaView = engine::As<ArenaView>(m_card)) return archive == ArenaPath(arenaView->ArenaType());
    return engine::As<RandomArenaView>(m_card) &&
           std::ranges::any_of(ArenaPathes(), [&](const auto& path) { return path.Value == archive; });
}

void ArenaViewLoader::OnArchiveChanged(const std::string& archive) {
    if (UsesArchive(archive)) UpdateLoaded();
}

void ArenaViewLoader::UpdateLoaded() {
    if (const auto arenaView = engine::As<ArenaView>(m_card)) {
        // Uses Find() instead of ArenaPath() because Init() also comes here for locked cards, and
        // a disabled arena has no path. Such a card counts as not loaded.
        const auto* const path = ArenaPathes().Find(arenaView->ArenaType());
        Loaded = path && IsDownloaded(*path);
        _downloadingSceneObject->SetActive(!Loaded);
        // The bar starts from zero and moves with the next progress event.
        if (!Loaded) ShowProgress(0);
    } else if (engine::As<RandomArenaView>(m_card)) {
        // One missing archive is enough to make the random card incomplete, since any of the
        // arenas may come up.
        Loaded = std::ranges::all_of(ArenaPathes(), [](const auto& path) { return IsDownloaded(path.Value); });
    } else {
        throw base::NotSupportedException("Unknown type of arena card: " + std::string(m_card->AsRecord().Type.Name()));
    }
    // Raised after each check, even if Loaded has the same value as before, so listeners must cope
    // with repeats.
    EventLoadingStateChanged.SafeInvoke(Loaded);
}

void ArenaViewLoader::ShowProgress(float progress) {
    _downloadingProgressBar->SetValue(progress);
    _downloadingLabel->SetText(StringExt::Translate("lbl_loading") + " " +
                               Numbers::LocalizeDecimalPoint(base::ToText(progress, "F2")) + "%");
}
