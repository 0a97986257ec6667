#pragma once

// Tables defined by name, made under a number, and their files. The plot device table is the only user.
// Rows are read and written with the dbf_ functions of "tables/tabra.h" and a pointer to a plain struct of the fields.

#include <string>
#include <string_view>
#include <vector>

#include "tables/tabra.h"

class ToolFile_c;

struct TableDefinition_s {
    struct Field_s {
        std::string name;
        int type = 0, size = 0;  // as FieldDef_s; the size matters for texts (type 3) and bytes (type 7) only
    };
    struct Index_s {
        std::string name;
        std::vector<std::string> columns;
        bool unique = false;
    };
    std::string name;
    std::vector<Field_s> fields;
    std::vector<Index_s> indexes;
};

bool dbd_definevirtualtable(const TableDefinition_s&);  // false for a name already defined, and for fields or columns that can't be
Table_t* dbd_gettable(int number);                      // null when unknown
Index_t* dbd_getvirtualindexpointer(int number, std::string_view index);

namespace dbv {
bool CreateVirtualTable(std::string_view name, int number, int, int, int);  // false when not defined or the number is taken
}

// The rows of a table behind the current place of a file: their number, the row size, then each row with little-endian fields where
// natural 32-bit alignment puts them, on every machine. Pointers can't be written (-1).
int dbv_writetable(ToolFile_c*, Table_t*);                 // 0 done
int dbv_readtableinmode(ToolFile_c*, Table_t*, int mode);  // mode 1 adds to what is there. 0 done; -2 and nothing added for a damaged file
