#pragma once

#include "base/Describe.h"
#include "base/Wire.h"

// Combines DESCRIBE and WIRE in one list, for a record whose binary format contains its members in order of
// declaration:
//
//   DESCRIBE_WIRE(CmdChangeAvatarDesc, Base<CmdDesc>, As<uint8_t>(Type), AvatarUrl, Secret(Token))

#define DESCRIBE_WIRE(Class, ...)                                                                                      \
    BASE_DESCRIBE(Class, #__VA_ARGS__, __VA_ARGS__)                                                                    \
    WIRE(Class, __VA_ARGS__)

// Modifiers that concern only one of the two macros have no effect in the other.

namespace base::describe {
template <class T> DescribeEntry As(DescribeEntry member) { return member; }
template <class T> DescribeEntry Count(DescribeEntry member) { return member; }
inline DescribeEntry AsName(DescribeEntry member) { return member; }
inline DescribeEntry AsText(DescribeEntry member) { return member; }
inline DescribeEntry AsJson(DescribeEntry member) { return member; }
inline DescribeEntry Minutes(DescribeEntry member) { return member; }
inline DescribeEntry NullAsEmpty(DescribeEntry member) { return member; }
inline DescribeEntry PresentFlag(DescribeEntry member) { return member; }
inline DescribeEntry MissingFlag(DescribeEntry member) { return member; }
inline DescribeEntry New(DescribeEntry member) { return member; }
}

namespace base::wire {
template <class F> F&& Secret(F&& field) { return std::forward<F>(field); }
}
