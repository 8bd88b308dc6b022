#pragma once

#include "base/Errors.h"
#include "core/collections/BXList.h"

namespace ZR_Core::Utils {

struct ListExtensions {
    /// The number in the middle, or halfway between the two there. Sorts the list. Throws InvalidOperationException
    /// when it is empty.
    static double Median(BXList<int32_t>& list) {
        if (list.empty()) throw base::InvalidOperationException("List is empty!");
        std::sort(list.begin(), list.end());
        const size_t middle = list.size() / 2;
        if (list.size() % 2 == 1) return list[middle];
        return (static_cast<double>(list[middle - 1]) + list[middle]) * 0.5;
    }
};

struct SortExtensions {
    /// Sorts in a way that gives servers and clients the same order, also of equal items. `comparison(a, b)` is
    /// negative, 0 or positive. For short lists.
    template <class T, class Comparison> static void SyncSort(BXList<T>& list, Comparison comparison) {
        Sort(list.begin(), list.end(), comparison);
    }

private:
    template <class T, class Comparison> static void Sort(T* begin, T* end, Comparison& comparison) {
        while (end - begin > 1) {
            const T* pivot = end - 1;
            T* boundary = begin;
            for (T* item = begin; item != end; ++item) {
                if (comparison(std::as_const(*item), *pivot) > 0) continue;
                if (item != boundary) std::swap(*item, *boundary);
                ++boundary;
            }
            // The shorter part first, so that a sorted list doesn't fill the stack.
            if (boundary - begin < end - boundary) {
                Sort(begin, boundary - 1, comparison);
                begin = boundary;
            } else {
                Sort(boundary, end, comparison);
                end = boundary - 1;
            }
        }
    }
};

}
