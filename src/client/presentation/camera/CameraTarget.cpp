/*
 * Finds the view that draws the character, by comparing addresses across the stage's list; without
 * a stage the handle is empty.
 */
#include "client/presentation/camera/CameraTarget.h"

#include "core/utils/Singleton.h"

engine::Handle<ICharacterView> HumanCharacterCameraTarget::CharacterRenderer() const {
    const auto stage = BX::Core::SingletonManual<ICameraStage>::Instance();
    if (!stage) return {};
    for (const auto& view : stage->Characters())
        if (view && &view->Character() == _characterHuman) return view;
    return {}; // its body has been removed
}
