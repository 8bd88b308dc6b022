/*
 * Draws the value as the image's cutoff; with _invert, 0.3 becomes 0.7.
 */
#include "ui/bars/UIProgressBarBehaviourImage.h"

#include "base/Describe.h"

DESCRIBE(UIProgressBarBehaviourImage, Base<UIProgressBarBase>, _image, _invert)

void UIProgressBarBehaviourImage::UpdateProgress() { SetCutoff(*_image, _invert ? 1 - Value() : Value()); }
