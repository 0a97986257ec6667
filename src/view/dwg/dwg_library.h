#pragma once

// The library that parses CAD drawings is loaded when the first holder is made, and unloaded with the last.

#include "quillet/interface.h"

bool dwgImportLoadLibrary();    // tells the user when it is missing
bool dwgImportUnloadLibrary();  // false: it wasn't loaded

class dwgImportHolder_c {
public:
    dwgImportHolder_c();
    ~dwgImportHolder_c();
    dwgImportHolder_c(const dwgImportHolder_c&) = delete;
    dwgImportHolder_c& operator=(const dwgImportHolder_c&) = delete;

    // An operation of the library; false without one.
    template <class Operation_t, class... Arguments_t>
    auto Call(Operation_t operation, Arguments_t... arguments) const {
        return reader ? (reader->*operation)(arguments...) : false;
    }

private:
    dwgImportInterface_i* reader = nullptr;
};
