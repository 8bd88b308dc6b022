#pragma once

#include "engine/scene/Handle.h"

#include <list>

/// Links to objects that do something for their callers. Either side can end a link, and the other sees it. A link
/// keeps neither the object nor the list alive.
template <class TRefTo, class TRefFrom> class ReferenceManager {
public:
    class Reference;
    using Links = std::list<base::Ref<Reference>>;

    ReferenceManager() = default;
    ReferenceManager(const ReferenceManager&) = delete;
    virtual ~ReferenceManager() {
        while (!m_links.empty()) m_links.front()->Delink(true);
    }

    virtual void Init() {}
    virtual void DeInit() {
        while (!m_links.empty()) m_links.front()->Unlink();
    }
    const Links& LinkedReferences() const noexcept { return m_links; }

private:
    Links m_links;
};

/// One link, or none at present: it can be linked again and again.
template <class TRefTo, class TRefFrom> class ReferenceManager<TRefTo, TRefFrom>::Reference : public base::Object {
public:
    using Node = typename Links::iterator;

    /// The old link ends first. Without `toObj` it stays unlinked.
    void Link(TRefTo* toObj, const engine::Handle<TRefFrom>& fromObj) {
        if (IsValid()) Unlink();
        if (!toObj) return;
        m_target = toObj;
        m_source = fromObj;
        TargetObjectBuildLink();
    }
    /// Whoever holds the link ends it so.
    void Unlink() {
        TargetObjectDestroyLink();
        Delink(true);
    }
    /// The object itself ends it so. Those who hold the link can still see which one it was.
    void Invalidate() {
        SourceObjectDestroyLink();
        Delink(false);
    }
    /// Takes it out of the list and tells nobody.
    void Delink(bool fromSource) {
        base::Ref<Reference> self; // the list may be the last that holds it
        if (IsValid()) {
            self = std::move(**m_linkedNode);
            m_idleNode.splice(m_idleNode.end(), *m_links, *m_linkedNode);
            m_linkedNode.reset();
        }
        m_target = nullptr;
        if (fromSource) m_source = nullptr;
    }

    bool IsValid() const noexcept { return m_linkedNode.has_value(); }
    TRefTo* Target() const noexcept { return m_target; }
    const engine::Handle<TRefFrom>& Source() const noexcept { return m_source; }
    /// Its place in the list of the target.
    const std::optional<Node>& LinkedNode() const noexcept { return m_linkedNode; }

protected:
    virtual void TargetObjectBuildLink() = 0;
    virtual void TargetObjectDestroyLink() = 0;
    virtual void SourceObjectDestroyLink() = 0;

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
    Links* m_links = nullptr; // of the target, which may be half gone when it lets go of them
    std::optional<Node> m_linkedNode;
    Links m_idleNode; // for the next link, while there is none
};
