#pragma once

// Which records the dialogs of the description files are bound to. A dialog's own source tells it, outside any function:
//
//     DA_RECORD(dia_copy_dialog_t);  // every type that a description names with STRUCT, also the rows of tables; once in the system
//     constexpr da_field_t copyFields[] = {DA_FIELD(dia_copy_dialog_t, "dx", dx), DA_FIELD(dia_copy_dialog_t, "no_of_copies", count), {}};
//     DA_DIALOG(dia_copy, copyFields);  // the name of the definition; several may share a list
//
// That fills the exported tables da_structsizes and DaDialogs while the library is loaded; then they never change. Tell it in a source
// that others call, such as the one that displays the dialog: test programs leave out the sources that nobody refers to.

#include <span>
#include <vector>

#include "fenestra/binding.h"

bool diaExportRecord(da_structsize_t record);
bool diaExportDialog(da_dialog_t dialog);

// While Modify runs: where a tick stands for several fields and the user has changed only some of them, each object keeps the others
// (base/kit/touched_fields.h). For each object its own values go into the record that it is to get:
//     const std::vector<da_field_t> kept = diaKeptFields("part_attrib", "part_attrib");
//     diaPutOwnValues(kept, &given, &own);
std::vector<da_field_t> diaKeptFields(const char* dialog, const char* definition);
void diaPutOwnValues(std::span<const da_field_t> kept, void* given, const void* own);

#define DA_RECORD(record)                                                                           \
    static_assert(std::is_standard_layout_v<record>, "the kit finds the members by their offsets"); \
    [[maybe_unused]] static const bool da_record_##record = diaExportRecord(DA_STRUCT(record))

#define DA_DIALOG(definition, fields) [[maybe_unused]] static const bool da_dialog_##definition = diaExportDialog({#definition, fields})
