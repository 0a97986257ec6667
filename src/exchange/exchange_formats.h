#pragma once

// The readers and writers of the exchange formats. Each takes the macro object whose attributes are its parameters. 0: it failed, and the
// user was told.

#include <string>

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
