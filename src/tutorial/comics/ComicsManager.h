#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "engine/assets/Sprite.h"
#include "engine/resources/Archive.h"
#include "game/data/kinds/CharacterKinds.h"

/// Identifies a picture of a story: the episode, which is also the name of the archive, and the name in that archive.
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

/// The pictures that one or several episodes need.
struct ComicsInfoParsingItem {
    BXList<ComicsSpriteContainer> Files;
};

/// Downloads the pictures of the stories, which aren't installed with the game: there is an archive for each episode on
/// the update server. Only one archive is kept at a time.
class ComicsManager final : public BX::Core::Engine::SingletonSceneObject<ComicsManager> {
public:
    static constexpr const char* ConfigAssetPath = "config/comics/comics";
    static constexpr const char* PlatformFolderName = "Android"; ///< for all systems, despite its name
    static std::string ServerComicsUrl();
    static void Log(const std::string& msg);

    // ---- Pictures

    ActionNative<const base::Ref<engine::Sprite>&> EventFragmentLoaded; ///< null if the archive doesn't contain it
    ActionNative<const std::string&> EventFragmentLoadFailed;           ///< with the reason
    ActionNative<> EventDownloadFinished;                               ///< even if it failed

    /// Raises one of the first two events, either immediately or after a download. A new call cancels the previous one.
    void LoadComicsFragment(const ComicsSpriteContainer& containerDesc);
    /// Unpacks pictures of an episode in the background, so that they can later be loaded without delaying a frame. If
    /// the archive hasn't been downloaded yet, calls back immediately and unpacks them after the download.
    engine::RoutineHandle PrepareFragments(BXList<ComicsSpriteContainer> fragments, Handler<> then);
    /// Also cancels a download in progress.
    void UnloadCurrentComicsBundle();
    bool IsDownloadingComics() const noexcept { return m_download.IsRunning(); }

    // ---- Episodes

    ActionNative<const ComicsInfoParsingItem&> EventComicsInfoGot;

    /// Returns, for example, "comics_9_". The name of this hero's second episode is then "comics_9_2".
    static std::string GetComicsFolderPatternForCharacter(CharacterViewType viewType);
    static std::string GetEpisodeName(CharacterViewType viewType, int32_t localEpisode);
    /// Throws AssertionException if an unlocked episode is missing from the balance data.
    static BXList<std::string> GetOpenedEpisodesFolderNames();
    /// True if all episodes that the player has unlocked are marked as loaded in the profile.
    bool IsAvailableComicsDownloaded() const;

    // The pictures of one episode, or of all that the player has unlocked. Marks episodes without pictures as loaded.

    BXList<ComicsSpriteContainer> GetFragmentsForComics(const std::string& episodeName) const;
    BXList<ComicsSpriteContainer> GetComicsInfoForDownload(int32_t episodeID) const;
    ComicsInfoParsingItem GetEpisodeComicsInfoForDownload(int32_t episodeID) const {
        return {GetComicsInfoForDownload(episodeID)};
    }
    ComicsInfoParsingItem GetAllComicsInfoForDownload() const;
    // These pass the result to EventComicsInfoGot.
    void GetComicsInfoForDownloadAsync() { EventComicsInfoGot.SafeInvoke(GetAllComicsInfoForDownload()); }
    /// All unlocked episodes, unless all are marked as loaded: then only this one.
    void GetComicsInfoForDownloadAsync(int32_t episodeID);
    /// Does nothing: pictures are downloaded when a page needs them.
    void DownloadComicsAsync(const ComicsInfoParsingItem&) {}
    RECORD(ComicsManager)

private:
    void Init() override;
    void DeInit() override;
    bool HasArchiveOf(const ComicsSpriteContainer& fragment) const {
        return m_loadedComicsBundle && m_loadedFolderName == fragment.FolderName(); // other episodes use the same names
    }
    engine::Routine<> Unpack(base::Ref<engine::Archive> bundle) const;
    engine::Routine<> UnpackAndCall(Handler<> then) const;
    engine::Routine<> Download(ComicsSpriteContainer containerDesc);
    void OnBundleLoadedSuccess(base::Ref<engine::Archive> bundle, const ComicsSpriteContainer& containerDesc);

    base::Ref<ComicsScriptableObject> m_comicsScriptableObject;
    base::Ref<engine::Archive> m_loadedComicsBundle;
    std::string m_loadedFolderName;
    BXList<ComicsSpriteContainer> m_fragmentsToUnpack;
    engine::RoutineHandle m_download;
};
