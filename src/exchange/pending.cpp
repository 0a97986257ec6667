#include "exchange/exchange_formats.h"
#include "fundora/pending_call.h"

int cmdfile_export(int) { return pendingCall("cmdfile_export"), 0; }
int staad_export(int) { return pendingCall("staad_export"), 0; }
int sacs_import(int) { return pendingCall("sacs_import"), 0; }
int initialize_import(int) { return pendingCall("initialize_import"), 0; }
int monorail_import(int) { return pendingCall("monorail_import"), 0; }
int staad_import(int) { return pendingCall("staad_import"), 0; }
int stan3d_import(int) { return pendingCall("stan3d_import"), 0; }
int bus_import(int) { return pendingCall("bus_import"), 0; }
int pml_hli_export(int) { return pendingCall("pml_hli_export"), 0; }
int scia_export_run(int) { return pendingCall("scia_export_run"), 0; }
int part_text_export(int) { return pendingCall("part_text_export"), 0; }
int pdms_export(int) { return pendingCall("pdms_export"), 0; }
int qz_xml_export(int) { return pendingCall("qz_xml_export"), 0; }
int part_text_import(int) { return pendingCall("part_text_import"), 0; }
int hli_import(int) { return pendingCall("hli_import"), 0; }
int column_data_import(int) { return pendingCall("column_data_import"), 0; }
int qz_xml_import(int) { return pendingCall("qz_xml_import"), 0; }
int fem_generic_import(int, const std::string&) { return pendingCall("fem_generic_import"), 0; }
