#include "base/options/opt_tables.h"

#include "base/options/opt_model_files.h"

std::span<const optOptionEntry_t> optMainTable() {
    static constexpr optOptionEntry_t table[] = {
#include "base/options/opt_main_table.inc"
    };
    return table;
}

std::span<const optOptionEntry_t> optDialogTable() {
    static constexpr optOptionEntry_t table[] = {
#include "base/options/opt_dialog_table.inc"
    };
    return table;
}

std::span<const optOptionCategory_t> optCategories() {
    static constexpr optOptionCategory_t table[] = {
#include "base/options/opt_categories.inc"
    };
    return table;
}
