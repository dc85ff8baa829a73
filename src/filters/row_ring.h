// The loop of every filter that works along the rows and then down the columns in one call. Each source row is filtered
// once, into a ring that holds the rows of one window; this also makes every call right in place.
#pragma once

#include "image/border.h"

template <class T>
struct RowRing {
    char* data;        // above + below + 1 rows
    size_t step;       // bytes from one to the next
    const T** window;  // room for as many pointers; filterRow and constantRow may overwrite it
    int above, below;  // rows that a destination row needs beside its own

    T* slot(int i) const { return advance(reinterpret_cast<T*>(data), (i + above) % (above + below + 1) * step); }

    // rule(i) is the row that stands for row i, or Axis::none. filterRow(i, row) fills a ring row from source row i,
    // constantRow(row) from the border value; filterColumns(window, y) makes destination row y of a window, top first.
    void run(int height, auto rule, auto filterRow, auto constantRow, auto filterColumns) const {
        const int taps = above + below + 1;
        for (int i = -above; i < height + below; ++i) {
            const int source = rule(i);
            if (source == i) filterRow(i, slot(i));
            if (source == Axis::none) constantRow(slot(i));
            if (i < below) continue;
            for (int j = 0; j < taps; ++j) {
                const int row = i - taps + 1 + j, source = rule(row);
                window[j] = slot(source == Axis::none ? row : source);
            }
            filterColumns(window, i - below);
        }
    }
};
