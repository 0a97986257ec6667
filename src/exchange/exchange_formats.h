#pragma once

// The readers and writers of the exchange formats. Each takes the macro object whose attributes are its parameters. Readers answer 0 when
// they failed, and the user was told; writers a qzOutcome_e, of which dispatch.cpp tells.
//
// To add one: write it in a folder of its own, and name it in exchange.inp (data/environments/common/applications/basic) with the number
// that dispatch.cpp has for it; fields that only it needs get a tab there, of any number but 4. What is ready for all:
//     api/parameters.h     the fields of the dialog, files, options
//     api/outcome.h        telling the user how it went; api/left_out.h: what a format has no place for
//     api/text_fields.h    reading lines and their fields
//     api/parts.h          making parts; api/member_axis.h and detailing/member_line.h: where those of the model run
//     api/sections.h       names of profiles from their sizes, centres of gravity
//     api/catalog_names.h  what our catalogs have for the names of other offices; misc/name_conversion.h: by files of names
//     fem/fem_database.h   analysis models, filled by fem_preparation.h, made into parts by fem_parts.h
// Tests: tests/exchange/exchange_run.h.

#include <string>
#include <vector>

#include "calvix/results.h"
#include "corpa/records/object.h"

// Of analysis models
int dstv_export(int macro);
int cmdfile_export(int macro);
int staad_export(int macro);
int dstv_import(int macro);
int sacs_import(int macro);
int initialize_import(int macro);
int monorail_import(int macro);
int staad_import(int macro);
int stan3d_import(int macro);
int bus_import(int macro);
int fem_generic_import(int macro, const std::string& format);  // what the analysis library reads
Ids_t fem_make_members(const std::vector<ImportedMember_s>&);  // parts in their order; 0: none could be made

// Of parts
int pml_hli_export(int macro);
int scia_export_run(int macro);
int part_text_export(int macro);
int sdnf_export_run(int macro);
int pdms_export(int macro);
int qz_xml_export(int macro);
int sdnf_import_run(int macro);
int part_text_import(int macro);
int hli_import(int macro);
int column_data_import(int macro);
int qz_xml_import(int macro);
