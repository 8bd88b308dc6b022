#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "engine/assets/Sprite.h"
#include "engine/resources/Archive.h"
#include "game/data/kinds/CharacterKinds.h"

/// Where a picture of a story is: the episode, which is also the name of its archive, and its name in there.
class ComicsSpriteContainer {
public:
    static constexpr const char* ComicsExtention = ".png";

    ComicsSpriteContainer() = default;
    ComicsSpriteContainer(std::string folderName, std::string spriteName)
        : m_spriteFolderName(std::move(folderName)), m_spriteName(std::move(spriteName)) {}

    const std::string& FolderName() const noexcept { return m_spriteFolderName; }
    const std::string& SpriteName() const noexcept { return m_spriteName; }
    std::string FileName() const { return m_spriteName + ComicsExtention; }
    bool operator==(const ComicsSpriteContainer&) const = default;
    RECORD(ComicsSpriteContainer)

private:
    std::string m_spriteFolderName, m_spriteName;
};

/// All pictures that the stories need.
class ComicsScriptableObject final : public engine::Asset {
public:
    const BXList<ComicsSpriteContainer>& Containers() const noexcept { return m_containers; }
    RECORD(ComicsScriptableObject)

private:
    BXList<ComicsSpriteContainer> m_containers;
};

struct ComicsInfoParsingItem {
    BXList<ComicsSpriteContainer> Files;
};

/// Brings the pictures of the stories, which aren't part of the program: each episode has an archive on the update
/// server. One is kept at a time.
class ComicsManager final : public BX::Core::Engine::SingletonSceneObject<ComicsManager> {
public:
    static constexpr const char* ConfigAssetPath = "config/comics/comics";
    static constexpr const char* PlatformFolderName = "Android";
    static std::string ServerComicsUrl();
    static void Log(const std::string& msg);

    // ---- Pictures

    ActionNative<const base::Ref<engine::Sprite>&> EventFragmentLoaded; ///< null when its archive doesn't have it
    ActionNative<const std::string&> EventFragmentLoadFailed;           ///< why
    ActionNative<> EventDownloadFinished;                               ///< also without success

    /// The answer comes through one of the first two events: now, or after a download. Who asks again before that gets
    /// no answer to the first question.
    void LoadComicsFragment(const ComicsSpriteContainer& containerDesc);
    /// Unpacks pictures of an episode in the background, after which they are there at once: no frame has to wait for
    /// them. Calls back now where the archive has still to come, and unpacks them with it.
    engine::RoutineHandle PrepareFragments(BXList<ComicsSpriteContainer> fragments, Handler<> then);
    /// One that is on its way isn't waited for any more.
    void UnloadCurrentComicsBundle();
    bool IsDownloadingComics() const noexcept { return m_download.IsRunning(); }

    // ---- Episodes

    ActionNative<const ComicsInfoParsingItem&> EventComicsInfoGot;

    /// "comics_9_", with the episode's number among those of its hero "comics_9_2".
    static std::string GetComicsFolderPatternForCharacter(CharacterViewType viewType);
    static std::string GetEpisodeName(CharacterViewType viewType, int32_t localEpisode);
    /// Throws AssertionException for an episode that the balance doesn't know.
    static BXList<std::string> GetOpenedEpisodesFolderNames();
    /// Whether the profile knows all that the player has opened as loaded.
    bool IsAvailableComicsDownloaded() const;

    // What belongs to episodes that the player has opened. An episode without pictures counts as loaded from then on.

    BXList<ComicsSpriteContainer> GetFragmentsForComics(const std::string& comicsChapter) const;
    BXList<ComicsSpriteContainer> GetComicsInfoForDownload(int32_t episodeIndex) const;
    ComicsInfoParsingItem GetEpisodeComicsInfoForDownload(int32_t episodeIndex) const {
        return {GetComicsInfoForDownload(episodeIndex)};
    }
    ComicsInfoParsingItem GetAllComicsInfoForDownload() const;
    // They answer with the event.
    void GetComicsInfoForDownloadAsync() { EventComicsInfoGot.SafeInvoke(GetAllComicsInfoForDownload()); }
    void GetComicsInfoForDownloadAsync(int32_t episodeNumber);
    /// Nothing is loaded ahead: pictures come when a page asks for them.
    void DownloadComicsAsync(const ComicsInfoParsingItem&) {}
    RECORD(ComicsManager)

private:
    void Init() override;
    void DeInit() override;
    bool HasArchiveOf(const ComicsSpriteContainer& fragment) const {
        return m_loadedComicsBundle && m_loadedFolderName == fragment.FolderName(); // names repeat in other episodes
    }
    engine::Routine<> Unpack(base::Ref<engine::Archive> bundle) const;
    engine::Routine<> UnpackAndTell(Handler<> then) const;
    engine::Routine<> Download(ComicsSpriteContainer containerDesc);
    void OnBundleLoadedSuccess(base::Ref<engine::Archive> bundle, const ComicsSpriteContainer& containerDesc);

    base::Ref<ComicsScriptableObject> m_comicsScriptableObject;
    base::Ref<engine::Archive> m_loadedComicsBundle;
    std::string m_loadedFolderName;
    BXList<ComicsSpriteContainer> m_prepared;
    engine::RoutineHandle m_download;
};
