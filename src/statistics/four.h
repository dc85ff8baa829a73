// Four neighbouring values at once, from any address.
#pragma once

#include <cstring>

template <class T>
struct FourOf {
    typedef T type __attribute__((vector_size(4 * sizeof(T))));
};
template <class T>
using Four = typename FourOf<T>::type;

template <class V>
V load(const void* source) {
    V values;
    memcpy(&values, source, sizeof values);
    return values;
}
