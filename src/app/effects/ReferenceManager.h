#pragma once

#include "engine/scene/Handle.h"

#include <list>

/// A list of objects that are in use, such as the effects that are playing. The caller that uses an object has a
/// Reference: a link whose Source is the object, and whose Target is this list. The caller ends the link with Unlink;
/// the object ends it with Invalidate. The link keeps neither the object nor the list alive.
///
/// TRefTo is the class that derives from this one, and TRefFrom is the class of the objects.
template <class TRefTo, class TRefFrom> class ReferenceManager {
public:
    class Reference;
    using Links = std::list<base::Ref<Reference>>;

    ReferenceManager() = default;
    ReferenceManager(const ReferenceManager&) = delete;
    virtual ~ReferenceManager() {
        while (!m_links.empty()) m_links.front()->Delink(/*forgetSource*/ true);
    }

    virtual void Init() {}
    virtual void DeInit() {
        while (!m_links.empty()) m_links.front()->Unlink();
    }
    const Links& LinkedReferences() const noexcept { return m_links; }

private:
    Links m_links;
};

/// A link, which can be reused after it has ended.
template <class TRefTo, class TRefFrom> class ReferenceManager<TRefTo, TRefFrom>::Reference : public base::Object {
public:
    using Node = typename Links::iterator;

    /// Ends the current link first. If `target` is null, the reference remains unlinked.
    void Link(TRefTo* target, const engine::Handle<TRefFrom>& source) {
        if (IsValid()) Unlink();
        if (!target) return;
        m_target = target;
        m_source = source;
        TargetObjectBuildLink();
    }
    /// Ends the link on behalf of the caller.
    void Unlink() {
        TargetObjectDestroyLink();
        Delink(/*forgetSource*/ true);
    }
    /// Ends the link on behalf of the object. Source still returns the object.
    void Invalidate() {
        SourceObjectDestroyLink();
        Delink(/*forgetSource*/ false);
    }
    /// Removes the link from the list without notifications. Without `forgetSource`, Source still returns the object.
    void Delink(bool forgetSource) {
        base::Ref<Reference> self; // keeps this alive, since the list may hold the last reference
        if (IsValid()) {
            self = std::move(**m_linkedNode);
            m_idleNode.splice(m_idleNode.end(), *m_links, *m_linkedNode);
            m_linkedNode.reset();
        }
        m_target = nullptr;
        if (forgetSource) m_source = nullptr;
    }

    bool IsValid() const noexcept { return m_linkedNode.has_value(); }
    TRefTo* Target() const noexcept { return m_target; }
    const engine::Handle<TRefFrom>& Source() const noexcept { return m_source; }
    /// The link's position in the target's list.
    const std::optional<Node>& LinkedNode() const noexcept { return m_linkedNode; }

protected:
    virtual void TargetObjectBuildLink() = 0;   ///< called by Link; has to call AppendToTarget
    virtual void TargetObjectDestroyLink() = 0; ///< called by Unlink
    virtual void SourceObjectDestroyLink() = 0; ///< called by Invalidate

    void AppendToTarget() {
        m_links = &m_target->m_links;
        if (m_idleNode.empty()) m_idleNode.emplace_back();
        m_linkedNode = m_idleNode.begin();
        **m_linkedNode = base::Ref<Reference>(this);
        m_links->splice(m_links->end(), m_idleNode);
    }

private:
    TRefTo* m_target = nullptr;
    engine::Handle<TRefFrom> m_source;
    Links* m_links = nullptr; // the target's list; the target may be partly destroyed when it releases its links
    std::optional<Node> m_linkedNode;
    Links m_idleNode; // the unused list node, kept for the next link
};
