#pragma once

// Tabs whose fields no definition file describes.

#include <string>

#include "components/inp/dialog_frame.h"
#include "components/inp/fields.h"

void inp_add_tab_page(const std::string& prefix, int page, const std::string& title, InpPlace_s);  // unless the page has its tab

void build_general_tab(bool allowsMultiple, InpComponentKind_e);
void build_analysis_tab();  // each field has a value for the main part and one for each secondary
void build_position_tab();
void build_assembly_tab(int assemblyType);
bool read_notch_line();
