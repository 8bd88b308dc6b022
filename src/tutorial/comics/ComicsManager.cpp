/*
 * Fetches story pictures from the update server and works out which ones the unlocked episodes
 * need. LoadComicsFragment answers from the archive in memory or starts Download, which opens the
 * new archive, unpacks the pictures last given to PrepareFragments, stores the archive and raises
 * an event. The episode functions turn IDs into folder names through the balance tables and
 * compare them with the list of loaded episodes in the profile.
 */
#include "tutorial/comics/ComicsManager.h"

#include "app/profile/Profile.h"
#include "app/web/HttpHeadersFunctions.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "core/diagnostics/Guards.h"
#include "engine/web/WebRequest.h"
#include "game/balance/BalanceManager.h"
#include "game/data/web/HttpUtils.h"
#include "logging/AotLog.h"
#include "net/core/Uri.h"
#include "ui/devices/TimerSleepDevice.h"

using BX::Core::Assert;
using BX::Network::UriFunctions;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(ComicsSpriteContainer, m_spriteFolderName, m_spriteName)
DESCRIBE(ComicsScriptableObject, Base<engine::Asset>, m_containers)
DESCRIBE(ComicsManager, Base<engine::Component>)

void ComicsManager::Init() {
    if (!ZRApplication::IsClient()) throw base::Exception("ComicsManager can only be used on client");
    SingletonSceneObject::Init();
    m_comicsScriptableObject = engine::Resources::Load<ComicsScriptableObject>(ConfigAssetPath);
    // DeInit doesn't remove this callback, so it can run without a manager. It therefore looks up
    // the instance on each call and tests it for null.
    TimerSleepDevice::IsDownloading = [] {
        const auto* const comics = TryInstance();
        return comics && comics->IsDownloadingComics();
    };
}

void ComicsManager::DeInit() {
    UnloadCurrentComicsBundle();
    m_comicsScriptableObject = nullptr;
    SingletonSceneObject::DeInit();
}

// ---- Pictures

std::string ComicsManager::ServerComicsUrl() {
    return HTTP::Utils::GetUpdateServerUrl(std::string("static/comics/assetBundles/") + PlatformFolderName);
}

void ComicsManager::Log(const std::string& msg) { Aldermoor::Logging::AotLog::Information("ComicsManager. {0}", msg); }

void ComicsManager::LoadComicsFragment(const ComicsSpriteContainer& containerDesc) {
    // Comes first even if the picture is already in memory, because the older download would
    // otherwise still replace the archive and raise its own events.
    m_download.Stop();
    // If the archive of this episode lacks the picture, it is downloaded again.
    // OnBundleLoadedSuccess then passes on whatever it finds, even null, so this doesn't repeat
    // endlessly.
    if (HasArchiveOf(containerDesc))
        if (const auto sprite = m_loadedComicsBundle->Load<engine::Sprite>(containerDesc.SpriteName()))
            return EventFragmentLoaded.SafeInvoke(sprite);
    m_download = StartRoutine(Download(containerDesc));
}

engine::RoutineHandle ComicsManager::PrepareFragments(BXList<ComicsSpriteContainer> fragments, Handler<> then) {
    m_fragmentsToUnpack = std::move(fragments);
    // Only the first entry is compared, so the list must come from a single episode. An empty list
    // calls back at once and leaves nothing for the next download to unpack.
    if (!m_fragmentsToUnpack.empty() && HasArchiveOf(m_fragmentsToUnpack[0]))
        return StartRoutine(UnpackAndCall(std::move(then)));
    // Runs before the caller receives the handle, which is empty in this case.
    then();
    return {};
}

/// The archive keeps the pictures in memory until they are shown.
engine::Routine<> ComicsManager::Unpack(base::Ref<engine::Archive> bundle) const {
    // Requests all pictures before waiting for the first, so the loads can overlap. From here on,
    // the routine no longer reads m_fragmentsToUnpack, which a new PrepareFragments may replace
    // during the waits.
    const auto requests = m_fragmentsToUnpack.ConvertAll([&](const ComicsSpriteContainer& fragment) {
        return bundle->LoadAsync<engine::Sprite>(fragment.SpriteName());
    });
    for (const auto& request : requests) co_await request;
}
engine::Routine<> ComicsManager::UnpackAndCall(Handler<> then) const {
    co_await Unpack(m_loadedComicsBundle);
    then();
}

void ComicsManager::UnloadCurrentComicsBundle() {
    m_download.Stop();
    m_loadedComicsBundle = nullptr;
}

// Takes the description by value, because the reference given to LoadComicsFragment may be gone
// when the routine resumes.
engine::Routine<> ComicsManager::Download(ComicsSpriteContainer containerDesc) {
    base::Ref<engine::Archive> bundle;
    Log("Download " + containerDesc.FolderName());
    try {
        auto httpRequest = base::HttpRequest::Get(UriFunctions::Append(ServerComicsUrl(), containerDesc.FolderName()));
        HttpHeadersFunctions::AddXClientVersionAuthorization(httpRequest);
        const auto request = base::Make<engine::WebRequest>(std::move(httpRequest));
        co_await request;
        const base::HttpResponse& answer = request->Response();
        if (answer.IsNetworkError() || answer.IsHttpError() || !answer.Error.empty()) {
            // Execution continues after this: bundle stays null, and the test after the catch
            // block raises the failure event.
            Assert::Throw("DownloadComics failed. Exception: " + answer.Error); // only logs
        } else {
            const auto opening = engine::Archive::OpenAsync(answer.Body);
            co_await opening;
            bundle = opening->Opened();
            if (!bundle) throw base::IOException("it isn't an archive");
            // Waits before the archive is stored and announced, so the prepared pictures are
            // unpacked by the time listeners hear of it.
            co_await Unpack(bundle);
            // The local bundle has to stay set. If it were moved away here, the test after the
            // catch block would report a failure after a success.
            OnBundleLoadedSuccess(bundle, containerDesc);
        }
    } catch (...) {
        const std::string error =
            "DownloadComics failed. cannot load bundle:" + base::ErrorMessage(std::current_exception());
        Assert::Throw(error);
        EventFragmentLoadFailed.SafeInvoke(error);
    }
    // If the answer isn't an archive, this is the second report.
    if (!bundle) EventFragmentLoadFailed.SafeInvoke("Cannot load bundle: " + containerDesc.FolderName());
    EventDownloadFinished.SafeInvoke();
}

void ComicsManager::OnBundleLoadedSuccess(base::Ref<engine::Archive> bundle,
                                          const ComicsSpriteContainer& containerDesc) {
    // The archive and its folder name change together, before the event, because HasArchiveOf
    // relies on both.
    m_loadedComicsBundle = std::move(bundle);
    m_loadedFolderName = containerDesc.FolderName();
    EventFragmentLoaded.SafeInvoke(m_loadedComicsBundle->Load<engine::Sprite>(containerDesc.SpriteName()));
}

// ---- Episodes

std::string ComicsManager::GetComicsFolderPatternForCharacter(CharacterViewType viewType) {
    // The closing underscore keeps types apart: "comics_1_" isn't a prefix of "comics_12_3", but
    // "comics_1" would be.
    return "comics_" + std::to_string(int32_t(viewType)) + "_";
}

std::string ComicsManager::GetEpisodeName(CharacterViewType viewType, int32_t localEpisode) {
    return GetComicsFolderPatternForCharacter(viewType) + std::to_string(localEpisode);
}

// Takes two lookups: the episode's entry gives the character and an EpisodeID, and the second
// table turns that into the number used in the folder name. Each key is verified before it is used
// as an index.
static std::string EpisodeFolder(int32_t episodeID) {
    const auto& balance = BalanceManager::Instance();
    const auto check = [](const auto& table, int32_t key, const std::string& name) {
        BX::Core::MemberGuard::Verify(table.ContainsKey(key), name, "contain the episode",
                                      base::Format(name + " should contains {0} episode", key));
    };
    check(balance.CharacterEpisodes, episodeID, "CharacterEpisodes");
    const CharacterEpisodeBalanceDesc& episode = *balance.CharacterEpisodes[episodeID];
    check(balance.EpisodeNumberToComicsNumberMap, episode.EpisodeID, "EpisodeNumberToComicsNumberMap");
    return ComicsManager::GetEpisodeName(ToCharacterViewType(episode.CharacterType),
                                         balance.EpisodeNumberToComicsNumberMap[episode.EpisodeID]);
}

BXList<std::string> ComicsManager::GetOpenedEpisodesFolderNames() {
    BXList<std::string> names;
    // Several episodes can lead to the same folder, which is then listed once, at its first
    // position.
    for (const int32_t episode : Village().OpenedComicEpisodes)
        if (std::string name = EpisodeFolder(episode); !names.Contains(name)) names.Add(std::move(name));
    return names;
}

// Returns a reference, so adding a name changes the profile itself, even from the const functions
// below.
static BXList<std::string>& LoadedEpisodes() { return Profile::Instance().MiscSettings.ComicsLoadedEpisodes; }

bool ComicsManager::IsAvailableComicsDownloaded() const {
    // Also true if no episode is unlocked yet.
    return std::ranges::all_of(GetOpenedEpisodesFolderNames(),
                               [](const std::string& name) { return LoadedEpisodes().Contains(name); });
}

BXList<ComicsSpriteContainer> ComicsManager::GetFragmentsForComics(const std::string& episodeName) const {
    BXList<ComicsSpriteContainer> fragments;
    if (m_comicsScriptableObject)
        for (const ComicsSpriteContainer& fragment : m_comicsScriptableObject->Containers())
            if (fragment.FolderName() == episodeName) fragments.Add(fragment);
    // No download would ever be requested for such an episode, so without this mark it could keep
    // IsAvailableComicsDownloaded false.
    if (fragments.empty() && !LoadedEpisodes().Contains(episodeName)) LoadedEpisodes().Add(episodeName);
    return fragments;
}

BXList<ComicsSpriteContainer> ComicsManager::GetComicsInfoForDownload(int32_t episodeID) const {
    BXList<ComicsSpriteContainer> fragments;
    // An episode that isn't unlocked gives an empty list.
    for (const int32_t episode : Village().OpenedComicEpisodes)
        if (episode == episodeID) fragments.AddRange(GetFragmentsForComics(EpisodeFolder(episode)));
    return fragments;
}

ComicsInfoParsingItem ComicsManager::GetAllComicsInfoForDownload() const {
    BXList<ComicsSpriteContainer> fragments;
    for (const int32_t episode : Village().OpenedComicEpisodes) fragments.AddRange(GetComicsInfoForDownload(episode));
    return {fragments};
}

void ComicsManager::GetComicsInfoForDownloadAsync(int32_t episodeID) {
    // The choice is made before either function can mark episodes. If the only unmarked episode
    // has no pictures, this call passes on all episodes and marks it, and the next call passes on
    // just the requested one.
    EventComicsInfoGot.SafeInvoke(IsAvailableComicsDownloaded() ? GetEpisodeComicsInfoForDownload(episodeID)
                                                                : GetAllComicsInfoForDownload());
}
