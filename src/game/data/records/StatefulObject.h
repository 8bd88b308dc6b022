#pragma once

#include "base/Record.h"

namespace ZR_Core {

/// A row of the database that knows whether the database has it as it is now.
template <class T> class StatefulObject {
public:
    bool IsNew = false;     ///< the database lacks it
    bool IsChanged = false; ///< to be stored again, whatever its members say

    /// Called when it has just been read from there or stored.
    void FixDeepState() { m_stored = Text(); }
    /// True for one that never was, and once any member differs.
    bool IsDeepChanged() const { return IsChanged || m_stored != Text(); }

private:
    std::string Text() const { return base::RecordText(static_cast<const T&>(*this)); }

    std::string m_stored;
};

}
