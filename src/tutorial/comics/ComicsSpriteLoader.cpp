/*
 * Fills the pictures of a page in sequence through the events of ComicsManager. LoadInBackground
 * first has the fragments prepared and then calls Load; each loaded sprite goes to the picture at
 * m_currentSpriteIndex and starts the next one. End finishes both success and failure, and DeInit
 * can break off the sequence at any stage. The loader is subscribed only during Load's part of the
 * work, because the events don't say which loader asked.
 */
#include "tutorial/comics/ComicsSpriteLoader.h"

#include "base/Describe.h"
#include "ui/boards/UIMessageBoard.h"

DESCRIBE(ComicsSprite, Base<engine::Component>, m_spriteRenderer, m_comicsSpriteContainer, m_pivot)

void ComicsSpriteLoader::Load(const engine::SceneObject& parent, Handler<> actionOnLoaded,
                              Handler<> actionOnLoadFailed) {
    auto& manager = ComicsManager::Instance();
    // A subscription left from an earlier load would handle each event twice and skip pictures.
    m_subscriptions.Clear();
    m_subscriptions.Add(manager.EventFragmentLoaded, Method<&ComicsSpriteLoader::OnFragmentLoaded>(this));
    m_subscriptions.Add(manager.EventFragmentLoadFailed, Method<&ComicsSpriteLoader::OnFragmentLoadFailed>(this));
    m_isLoading = true;
    m_actionOnLoaded = std::move(actionOnLoaded);
    m_actionOnLoadFailed = std::move(actionOnLoadFailed);
    m_currentSpriteIndex = 0;
    // Inactive pictures count too, because a page is loaded before it is shown. If there are none,
    // LoadNext reports success at once.
    m_comicsSpritePaths = parent.GetAllInChildren<ComicsSprite>(engine::Inactive::Included);
    LoadNext();
}

void ComicsSpriteLoader::LoadInBackground(const engine::SceneObject& parent, Handler<> actionOnLoaded,
                                          Handler<> actionOnLoadFailed) {
    DeInit();
    m_isLoading = true;
    m_actionOnLoaded = std::move(actionOnLoaded);
    const auto pictures = parent.GetAllInChildren<ComicsSprite>(engine::Inactive::Included);
    m_preparing = ComicsManager::Instance().PrepareFragments(
        pictures.ConvertAll([](const auto& picture) { return picture->ComicsSpriteContainer(); }),
        [this, page = engine::Handle(parent), actionOnLoadFailed] {
            // m_actionOnLoaded is read only now, so a handler set by DoActionOnLoaded during the
            // preparation is the one that gets called.
            if (page) Load(*page, m_actionOnLoaded, actionOnLoadFailed);
        });
}

// With 5 pictures, index 3 means that the load is running, so the handler is replaced. Index 5
// means that it is over, so the action runs now.
void ComicsSpriteLoader::DoActionOnLoaded(Handler<> action) {
    if (m_currentSpriteIndex < m_comicsSpritePaths.Count()) // -1 < 0 while LoadInBackground prepares the pictures
        m_actionOnLoaded = std::move(action);
    else
        action();
}

void ComicsSpriteLoader::LoadNext() {
    if (m_currentSpriteIndex < m_comicsSpritePaths.Count())
        m_comicsSpritePaths[m_currentSpriteIndex]->StartLoad();
    else
        End(m_actionOnLoaded);
}

void ComicsSpriteLoader::OnFragmentLoaded(const base::Ref<engine::Sprite>& sprite) {
    if (!sprite) return Fail(UIMessageBoardType::CannotDownloadStory);
    m_comicsSpritePaths[m_currentSpriteIndex++]->SetSprite(sprite);
    LoadNext();
}

void ComicsSpriteLoader::Fail(UIMessageBoardType message) {
    UIMessageBoard::Instance().ShowMessage(message);
    End(m_actionOnLoadFailed);
}

// Takes the handler by value, because the handler may call DeInit, which clears the members. The
// state is reset first and nothing is touched after the call, so the handler may also start a new
// load.
void ComicsSpriteLoader::End(Handler<> action) {
    m_isLoading = false;
    m_subscriptions.Clear();
    if (action) action();
}

void ComicsSpriteLoader::Unload() {
    // The pictures must let go of their sprites first, or these would still count as used.
    DeInit();
    engine::Resources::ReleaseUnused();
}

void ComicsSpriteLoader::DeInit() {
    // Otherwise the end of the preparation would call Load on a loader that has been reset.
    m_preparing.Stop();
    for (const auto& sprite : std::exchange(m_comicsSpritePaths, {}))
        if (sprite) sprite->Unload();
    m_isLoading = false;
    m_subscriptions.Clear();
    m_actionOnLoaded = m_actionOnLoadFailed = nullptr;
    m_currentSpriteIndex = -1;
}
