#pragma once

#include "base/Errors.h"
#include "core/collections/BXDictionary.h"
#include "core/collections/BXList.h"

#include <functional>
#include <queue>

namespace ZR_Core::Utils {

struct ListExtensions {
    /// The middle value, or the mean of the two middle values. Sorts the list. Throws InvalidOperationException if it
    /// is empty.
    static double Median(BXList<int32_t>& list) {
        if (list.empty()) throw base::InvalidOperationException("List is empty!");
        std::sort(list.begin(), list.end());
        const size_t middle = list.size() / 2;
        if (list.size() % 2 == 1) return list[middle];
        return (static_cast<double>(list[middle - 1]) + list[middle]) * 0.5;
    }
    /// Returns the item, or a default one if the index is past the end. Throws ArgumentOutOfRangeException if it is
    /// negative.
    template <class T> static T Get(const BXList<T>& list, int32_t index) {
        return index < list.Count() ? list[index] : T();
    }
};

/// Helpers for dictionaries that store a list for each key.
struct GenericExtensions {
    template <class K, class T> static void Insert(BXDictionary<K, BXList<T>>& lists, const K& key, T value) {
        BXList<T>* list = lists.Find(key);
        (list ? *list : lists.Add(key, {})).Add(std::move(value));
    }
    /// Removes the first equal value. A list that becomes empty is kept.
    template <class K, class T> static void Remove(BXDictionary<K, BXList<T>>& lists, const K& key, const T& value) {
        if (BXList<T>* list = lists.Find(key)) list->Remove(value);
    }
    /// Removes and returns the first value, if there is one.
    template <class K, class T>
    static std::optional<T> TryRemoveValue(BXDictionary<K, BXList<T>>& lists, const K& key) {
        BXList<T>* list = lists.Find(key);
        if (!list || list->empty()) return std::nullopt;
        std::optional<T> value = std::move((*list)[0]);
        list->RemoveAt(0);
        return value;
    }
};

struct QueueExtensions {
    /// Runs all actions, including those that are added in the meantime.
    static void ExecuteAll(std::queue<std::function<void()>>& actions) {
        while (!actions.empty()) {
            const auto action = std::move(actions.front());
            actions.pop();
            action();
        }
    }
};

struct SortExtensions {
    /// Sorts in a way that produces the same order on servers and clients, even for equal items. `comparison(a, b)`
    /// returns a negative value, 0 or a positive value. For short lists.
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
            // Starts with the shorter part, to limit the stack depth for sorted lists.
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
