#pragma once

#include "wenta/template.h"

namespace Wenta {

class DtManager {  // owns the templates that it loaded
public:
    virtual int SetSymbolPath(const char* folders) = 0;         // separated by ';'; for symbols and pictures
    virtual int SetLogCallback(int (*)(const char* text)) = 0;  // messages, without line end
    virtual DtTemplate* Load(const char* path) = 0;             // null: the log tells file, line and reason
    virtual DtTemplate* GetById(int id) = 0;                    // identifiers are never used twice
    virtual int Release(DtTemplate*) = 0;
    virtual int GetFileVersion(const char* path, double* version) = 0;  // 0 answered, 1 no template

protected:
    ~DtManager() = default;
};

}  // namespace Wenta
