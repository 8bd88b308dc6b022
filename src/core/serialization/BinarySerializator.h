#pragma once

#include "core/utils/Singleton.h"

namespace BX::Core::Serialization {

/// Has no functions or data, since records describe their own binary format. Only the button "Fake Init"
/// of the developer menu creates it.
class BinarySerializator : public Singleton<BinarySerializator> {};

}
