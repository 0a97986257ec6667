#pragma once

// The names of plotted and exported files: from a template of the drawing's kind, else from its mark. Templates hold one of
// - tokens: "%DRAWING_NAME.-%%REV?_rev%%REV%", whose values are joined; other pieces stand for themselves
// - "%s" for the usual name
// - a folder, or the name itself where only one drawing is written

#include <string>
#include <string_view>
#include <vector>

std::string MakePlotFileName(int drawing);  // the template of its kind; empty: there is none

// For the plot run. Folder and revision come from the plot dialog; relative folders are those of the model.
std::string plotdip_make_plot_file_name(int drawing, const std::string& nameKey, bool isOnly, bool withFolder);
// As plot runs may have called it: without a revision and with each that it has had, and while another drawing had its name. None where a
// template tells the revision. The last revision comes first.
std::vector<std::vector<std::string>> plotfile_former_names(int drawing, const std::string& nameKey);
// "P_1_assembly_A.pdf" for "P_1_A.pdf", which another drawing of that mark takes; empty: the file isn't named after the mark.
std::string plotfile_name_of_kind(int drawing, const std::string& nameKey, const std::string& file);
bool plotfile_is_called_so(const std::string& nameKey, const std::string& file);       // but for a revision, a number or its kind
bool plotfile_is_beside_another(const std::string& nameKey, const std::string& file);  // "sheet_part2.pdf": several are called "sheet"
// For others. Without a folder or template, those of the settings.
std::string plotfile_make_name(int drawing, const std::string& nameKey, const std::string& folderOrTemplate, bool withRevision, bool isOnly,
                               bool withFolder);

// What is typed for several drawings can't be the name of each: without tokens it is their folder, which is made. False: it can't be.
bool plotfile_make_folder(std::string& typed);

// "P_1" of "W [P/1]", "W_1001" of "W 1001". withKind: "M" or "G" stands before the mark of such a drawing.
std::string plotfile_default_name(const std::string& nameKey, bool keepsDots, bool withKind);
std::string plotfile_add_extension(const std::string& path, std::string_view extension);  // unless it has it, whatever the case

// Dialogs remember their folder or file for the next model, too. In the folder of the last one it would take the place of that model's
// drawings, which have the same names.
void plotfile_note_model(const char* section, const char* prefix);
bool plotfile_is_of_other_model(const char* section, const char* prefix, const std::string& remembered);

// No run writes over a file of its own, nor over another drawing of the same name: it gets the kind of the drawing or a number.
void plotfile_begin_run();
std::string plotfile_take(const std::string& path, const std::string& nameKey);
bool plotfile_is_taken(const std::string& path);   // one with other capitals isn't, where both can be
bool plotfile_may_write(const std::string& path);  // asks before the first file of another job; false: the user wants none replaced
bool plotfile_is_refused();
