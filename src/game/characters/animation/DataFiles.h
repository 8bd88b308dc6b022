#pragma once

#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "base/Format.h"
#include "base/Xml.h"
#include "game/data/kinds/CharacterKinds.h"

// How the files of fighters are found, read and written. Only the sources of their classes need this.

namespace DataFiles {

/// "characters/berserk/" + file.
std::string PathOf(CharacterViewType type, std::string_view file);
/// The same in the folder of the configuration, where the sources are.
std::string XmlPathOf(CharacterViewType type, std::string_view file);
/// The content by its path in the resources.
base::Bytes Load(const std::string& path);
/// Into the folder of the resources.
void Save(const std::string& path, const base::BinaryWriter& writer);

/// An id or index that a file gives. Throws IndexOutOfRangeException where there is no such thing.
int32_t Checked(int32_t index, size_t count);
/// One that is written as a byte. Throws OverflowException for a larger one.
uint8_t AsByte(int64_t value);

/// A source that people write. Throws FormatException.
base::XmlElement LoadXml(const std::string& path);

}
