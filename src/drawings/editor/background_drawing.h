#pragma once

#include "plana/drawings.h"

class grBackgroundDrawing_c {  // a drawing that is not open in the editor, current for the length of a scope
public:
    explicit grBackgroundDrawing_c(int drawing, bool isDrawn = true) {  // who only reads or changes records has no use for lines
        constexpr int inBackground = 4, withoutLines = 5;
        Library().BeginCreationScope();
        isOpen = Library().OpenDrawing(drawing, isDrawn ? inBackground : withoutLines);
    }
    ~grBackgroundDrawing_c() {
        if (isOpen) Library().CloseBackgroundDrawing();
        Library().EndCreationScope();
    }
    grBackgroundDrawing_c(const grBackgroundDrawing_c&) = delete;
    grBackgroundDrawing_c& operator=(const grBackgroundDrawing_c&) = delete;
    explicit operator bool() const { return isOpen; }

private:
    static drawings::Drawings_i& Library() { return *drawings::Drawings_i::Get(); }
    bool isOpen;
};
