#include "ui/bars/UIProgressBarBehaviourImage.h"

#include "base/Describe.h"

DESCRIBE(UIProgressBarBehaviourImage, Base<UIProgressBarBase>, _image, _invert)

void UIProgressBarBehaviourImage::UpdateProgress() {
    static const engine::PropertyBlock::Key cutoff("_Cutoff");
    if (!_image->Material) _image->Material = base::Make<engine::Material>();
    _image->Material->SetNumber(cutoff, _invert ? 1 - Value() : Value());
}
