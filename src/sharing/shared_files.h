#pragma once

// Files of the model's folder that all users of a shared model have in common: saved values of dialogs, filters, definitions of attributes,
// templates, and the files of reference models. The model remembers in which state the others know them.

#include <string>
#include <vector>

bool shrHaveFilesChanged();
bool shrWriteFiles(const std::string& packetFolder);     // those that have
void shrRememberFiles(const std::string& modelFolder);   // the others have them all as they are now
void shrCommitFiles(bool isSent);                        // the others have what was written last
void shrTakeBackFiles(const std::string& packetFolder);  // the others have lost those of this packet

struct shrReadFiles_s {
    std::vector<std::string> kept;     // that were changed here, too, and stay as they are
    std::vector<std::string> changed;  // by others
};
shrReadFiles_s shrReadFiles(const std::string& packetFolder);
