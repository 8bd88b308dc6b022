/*
 * Adapts the shared key pictures and the placeholders in texts to the keyboard layout; both ask
 * KeyNames::LetterOf for the letter at a key's position. The pictures are updated on construction
 * and at each KeyNames::EventChanged, whereas InsertKeys looks the letters up at every call.
 */
#include "ui/devices/KeyHints.h"

#include "base/Text.h"
#include "engine/input/KeyNames.h"
#include "engine/resources/Resources.h"

using engine::KeyNames;
using engine::Resources;

static engine::Key KeyOf(char32_t letter) { return engine::Key(uint32_t(engine::Key::A) + letter - U'a'); }

/// The pictures of letters that don't exist in English are named after their Unicode number.
static std::string PicturePath(char32_t letter) {
    const bool isEnglish = letter >= U'a' && letter <= U'z';
    return "gui/keys/" + (isEnglish ? std::string(1, char(letter)) : std::to_string(uint32_t(letter)));
}

KeyHints::KeyHints() {
    m_subscriptions.Add(KeyNames::EventChanged, [this] { UpdatePictures(); });
    UpdatePictures();
}

void KeyHints::UpdatePictures() {
    for (char32_t english = U'a'; english <= U'z'; ++english) {
        const char32_t letter = KeyNames::LetterOf(KeyOf(english));
        // A key that was changed before is processed even if its letter is the English one again.
        // Otherwise it would keep the foreign texture after a switch back to an English layout.
        if (letter == english && !m_pictures.contains(english)) continue; // still the original picture
        const auto picture = Resources::Load<engine::Sprite>(PicturePath(english));
        const auto texture = Resources::Load<engine::Texture>(PicturePath(letter));
        picture->Texture = texture ? texture : Resources::Load<engine::Texture>(PicturePath(english));
        m_pictures[english] = picture; // all screens share the picture while it is referenced
    }
}

std::string KeyHints::InsertKeys(std::string text) {
    for (size_t i = 0; (i = text.find('{', i)) != text.npos; ++i) {
        // Other uses of braces, such as "{0}" or "{w}", stay in the text as they are.
        if (i + 2 >= text.size() || text[i + 2] != '}' || text[i + 1] < 'A' || text[i + 1] > 'Z') continue;
        std::string letter;
        base::AppendCharacter(letter, base::ToUpper(KeyNames::LetterOf(KeyOf(char32_t(text[i + 1] - 'A') + U'a'))));
        text.replace(i, 3, letter);
    }
    return text;
}
