#pragma once

// The formats of the material lists. Each writer adds the whole list to the text of its file and answers whether there is anything in it.

#include <functional>
#include <string>

#include "fabrication/mis/mis_list.h"

bool MisWriteDstvList(MisList_c&, std::string& file);
bool MisWriteKissList(MisList_c&, std::string& file);
bool MisWriteEjeList(MisList_c&, std::string& file);
bool MisWriteSteel2000List(MisList_c&, std::string& file);
int MisWriteEpcList(MisList_c&, std::string& file);  // how many pieces; 0, and the user knows why, when no part stands on a multi drawing

// Lists that begin an assembly with its main part take each group once, but for MAIN_AGAIN: the turn of a main part that was needed before.
enum misTurn_e { MIS_MAIN, MIS_MAIN_AHEAD, MIS_MAIN_AGAIN, MIS_OTHER };
void MisWalkAssemblies(const MisList_c&, const std::function<void(const MisGroup_t&, misTurn_e)>&);

// No field begins with a quotation mark: a reader would take all up to the next one as its text.
std::string MisJoin(std::initializer_list<std::string> fields, char separator = ',');
