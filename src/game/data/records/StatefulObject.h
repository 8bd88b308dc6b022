#pragma once

#include "base/Record.h"

namespace ZR_Core {

/// A database row that knows whether its stored version is up to date.
template <class T> class StatefulObject {
public:
    bool IsNew = false;     ///< not in the database yet
    bool IsChanged = false; ///< has to be stored, even if its members haven't changed

    /// Called after the row has been read from the database or stored.
    void FixDeepState() { m_stored = Text(); }
    /// True if the row has to be stored.
    bool IsDeepChanged() const { return IsChanged || m_stored != Text(); }

private:
    std::string Text() const { return base::RecordText(static_cast<const T&>(*this)); }

    std::string m_stored;
};

}
