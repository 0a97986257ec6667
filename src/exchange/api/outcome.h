#pragma once

// What the user is told of how an import or export went. The answers are those of the whole run: false, it failed.

#include <string>

enum qzFailure_e {         // numbers of the texts joint_joint_msg_…; some formats have their own for the same sentence
    qzGiveFileName = 515,  // as qzNoFileName
    qzFileNotRead = 516,   // as qzUnreadable
    qzPartsLeftOut = 520,  // as qzPartsMissing
    qzProfilesNotFound = 521,
    qzNotNumbered = 522,
    qzNoFileName = 526,
    qzUnreadable = 527,
    qzPartsMissing = 528,
    qzDummySections = 530
};
bool qzFail(qzFailure_e);                                            // false
bool qzFailToRead(const std::string& path, const std::string& why);  // nothing was imported: "the file is cut off"; false
bool qzFailWithoutSelection();                                       // of parts to export; false
bool qzFinishExport(bool isWhole);                                   // also tells of success; answers isWhole, as the next one
bool qzFinishImport(bool isWhole);

int qz_joint_message(int number, int mode);  // any other text joint_joint_msg_…; mode: msgMode_e
