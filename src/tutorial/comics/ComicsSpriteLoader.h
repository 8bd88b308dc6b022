#pragma once

#include "engine/render/SpriteRenderer.h"
#include "tutorial/comics/ComicsManager.h"
#include "ui/boards/UIMessageBoardType.h"

/// A place for a picture on a page. It is empty until the page is about to be shown.
class ComicsSprite final : public engine::Component {
public:
    const engine::Handle<engine::SpriteRenderer>& SpriteRenderer() const noexcept { return m_spriteRenderer; }
    const ::ComicsSpriteContainer& ComicsSpriteContainer() const noexcept { return m_comicsSpriteContainer; }
    Vector2f Pivot() const noexcept { return m_pivot; }

    void StartLoad() const { ComicsManager::Instance().LoadComicsFragment(m_comicsSpriteContainer); }
    void SetSprite(base::Ref<engine::Sprite> sprite) { m_spriteRenderer->Sprite = std::move(sprite); }
    void Unload() { SetSprite(nullptr); }
    RECORD(ComicsSprite)

private:
    engine::Handle<engine::SpriteRenderer> m_spriteRenderer;
    ::ComicsSpriteContainer m_comicsSpriteContainer;
    Vector2f m_pivot; // for who draws pages
};

/// Fills the pictures of a page, one after another. Only one loader may be at it at a time, since the manager tells all
/// of them of each picture.
class ComicsSpriteLoader final : public base::Object {
public:
    /// One of the two is called in the end, which may be now. The player is told why it failed.
    void Load(const engine::SceneObject& parent, Handler<> actionOnLoaded, Handler<> actionOnLoadFailed);
    /// The same, but later: no frame halts for it.
    void LoadInBackground(const engine::SceneObject& parent, Handler<> actionOnLoaded, Handler<> actionOnLoadFailed);
    /// In place of what was to follow the load. Now, when that is over.
    void DoActionOnLoaded(Handler<> action);
    bool IsLoading() const noexcept { return m_isLoading; }
    /// Empties the page, whose memory is needed for others.
    void Unload();
    /// Empties the page, and calls nobody any more.
    void DeInit();

private:
    void LoadNext();
    void OnFragmentLoaded(const base::Ref<engine::Sprite>& sprite);
    void OnFragmentLoadFailed(const std::string&) { Fail(UIMessageBoardType::NotAccessToStory); }
    void Fail(UIMessageBoardType message);
    /// Whoever is called may end this object.
    void End(Handler<> action);

    BXList<engine::Handle<ComicsSprite>> m_comicsSpritePaths;
    Handler<> m_actionOnLoaded, m_actionOnLoadFailed;
    int32_t m_currentSpriteIndex = -1; // those before it are there
    bool m_isLoading = false;
    engine::RoutineHandle m_preparing;
    Subscriptions m_subscriptions;
};
