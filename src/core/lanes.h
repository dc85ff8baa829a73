// Sixteen bytes of neighbouring values at once, from any address.
#pragma once

#include <cstring>

template <class T>
struct LanesOf {
    typedef T type __attribute__((vector_size(16)));
};
template <class T>
using Lanes = typename LanesOf<T>::type;

template <class V>
V load(const void* source) {
    V values;
    memcpy(&values, source, sizeof values);
    return values;
}
