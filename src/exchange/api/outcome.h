#pragma once

// What the user is told of how an import or export went. The answers are those of the whole run: false, it failed.

#include <string>
#include <vector>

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
bool qzFailToWrite(const std::string& path);                         // nothing was exported; false
bool qzFailWithoutSelection();                                       // of parts to export; false

// How an export went, as its writer answers and the user then reads it.
enum qzOutcome_e {
    qzNothingExported = 0,  // the user was told why
    qzExported = 1,
    qzExportedSimpler = 2,  // some parts lack cuts or corners, which the session log names
    qzExportedInPart = 3
};
int qzOutcomeOf(bool isWhole, bool areSimpler = false);
bool qzFinishExport(int outcome, const std::string& leftOut = "");  // `leftOut`: of qzLeftOut. False unless all of it was exported

bool qzFinishImport(bool isWhole);
void qzWarnWithoutEnd();  // what a file held was imported, but not the mark that such files end with

// For the session log, where `ids` has any: "Warning: plates that are exported flat: 12 17".
void qzWarnOf(const std::string& what, const std::vector<int>& ids);

int qz_joint_message(int number, int mode);  // any other text joint_joint_msg_…; mode: msgMode_e
