#pragma once

// The status line of the main frame: a prompt part (what the command expects, or an error) and an info part. Texts by group and id as in
// message.h; a missing text shows its id. An argument takes the place of "%s" in the text, or stands behind it. And the bell.

#include <array>
#include <string_view>

void msgShowPrompt(std::string_view group, std::string_view id);
void msgShowInfo(std::string_view group, std::string_view id);
void msgShowPromptText(std::string_view group, std::string_view id, std::string_view argument);
void msgShowInfoText(std::string_view group, std::string_view id, std::string_view argument);
void msgShowNumberedPrompt(int number);
void msgShowInfoLabel(const char* labelKey);
void msgShowInfoRaw(std::string_view text);

enum msgMode_e { msgInfo = 0, msgPromptAndBell = 1, msgPrompt = 2 };
int msgShowByMode(std::string_view group, std::string_view id, int mode);  // 1, as all that follow
int msgShowTextByMode(std::string_view group, std::string_view id, std::string_view argument, int mode);

enum msgNumber_e {  // texts by_number_msg_no_<number>
    msgDrawingSaved = 59,
    msgSelectObjectsFirst = 80,
    msgNotAPart = 101,
    msgNotCarriedOut = 112,
    msgPartNotVertical = 219,
    msgDrawingNotChanged = 253,
    msgWindowTooSmall = 312,
    msgMacroNotFound = 397,
    msgModelSaved = 400,
    msgPartIsRotated = 416,
    msgTooFewCorners = 420,
    msgNotCopiedAlone = 421,
    msgSelectReportFirst = 426,
    msgCreatingReport = 428,
    msgUnknownBoltGroup = 429,
    msgFirstOfSeveralShown = 433,
    msgPartHasNoWelds = 435,
    msgSelectFirstOfTwin = 437,
    msgNotATwinProfile = 438,
    msgOtherModelUnreadable = 442,
    msgNothingCopied = 443,
    msgHidingLines = 444,
    msgLinesHidden = 445,
    msgNoPositionHere = 457,
    msgSelectDrawingsFirst = 459,
    msgPointMovedIntoPlane = 463,
    msgNoSuchObjectHere = 465,
    msgMainPartOfAllWelds = 468,
    msgNoTopInForm = 469,
    msgNumbering = 573,
    msgNumberingFinished = 574,
    msgTooManySelected = 607,
    msgBoltSizeUnknown = 616,
    msgBoltStandardUnknown = 617,
    msgOnlyNewestRevisionGoes = 622,
    msgNoSuchRevision = 624,
    msgClashCheckStarted = 627,
    msgNoWeight = 637,
    msgSavingAutomatically = 680,
    msgSavedAutomatically = 681,
};
int msgShowNumbered(int number, int mode);  // msgNumber_e
void msgShowInPassing(int number);          // of what the program does by itself: covers no message that nobody has read yet
void msgShowCancelled();                    // until the user does something else

void msgClearPrompt();
void msgClearInfo();
void msgClearStatusPart(int part);  // 0 info, 1 or 2 prompt
int msgResetInfo();

int msgBell();
bool msgSetBellEnabled(bool);   // the setting before
bool msgSetBellDeferred(bool);  // while it is on, bells wait; one rings afterwards

int msgShowPercentCompleted(int percent);
// Kind 'x', 'y': the length along an axis. Others: the length, with the coordinates of the first point for 'v', the second for 'w', and
// both for 'b' unless they are the same. Values: length, first point, second point.
int msgShowDimensionInfo(char kind, const std::array<double, 7>& values);
int msgShowArcDimensionInfo(double length1, double length2);
void msgShowAngleInfo(double degrees);
