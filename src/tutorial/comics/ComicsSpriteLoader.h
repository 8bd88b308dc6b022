#pragma once

#include "engine/render/SpriteRenderer.h"
#include "tutorial/comics/ComicsManager.h"
#include "ui/boards/UIMessageBoardType.h"

/// A picture on a page. It is empty until the page is about to be shown.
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
    Vector2f m_pivot; // not used at the moment
};

/// Loads the pictures of a page, one after another. Only one loader can be active at a time, because the manager's
/// events go to all of them.
class ComicsSpriteLoader final : public base::Object {
public:
    /// Calls one of the handlers at the end, possibly immediately. On failure, the player is told the reason.
    void Load(const engine::SceneObject& parent, Handler<> actionOnLoaded, Handler<> actionOnLoadFailed);
    /// Loads in the background, without delaying a frame.
    void LoadInBackground(const engine::SceneObject& parent, Handler<> actionOnLoaded, Handler<> actionOnLoadFailed);
    /// Replaces the handler for the end of the load, or calls the new one immediately if loading has finished.
    void DoActionOnLoaded(Handler<> action);
    bool IsLoading() const noexcept { return m_isLoading; }
    /// Like DeInit, and also frees the memory of the pictures.
    void Unload();
    /// Stops loading, and removes the pictures from the page. No handlers are called any more.
    void DeInit();

private:
    void LoadNext();
    void OnFragmentLoaded(const base::Ref<engine::Sprite>& sprite);
    void OnFragmentLoadFailed(const std::string&) { Fail(UIMessageBoardType::NotAccessToStory); }
    void Fail(UIMessageBoardType message);
    /// The handler may destroy this object.
    void End(Handler<> action);

    BXList<engine::Handle<ComicsSprite>> m_comicsSpritePaths; // the pictures of the page
    Handler<> m_actionOnLoaded, m_actionOnLoadFailed;
    int32_t m_currentSpriteIndex = -1; // the index of the picture that is loading
    bool m_isLoading = false;
    engine::RoutineHandle m_preparing;
    Subscriptions m_subscriptions;
};
