#pragma once

// What a sharing service asks of the program: the steps that write a model's changes out into a packet, a folder, and read in those of
// others. Each step asks the model, its attribute definitions and options, its catalogs and the sharing plug-ins, and stops at the first
// that fails. A write-out ends with its commit; a read-in is begun by shrBeginReadIn and ended by its commit, whether it succeeded or not.

#include <cstdint>
#include <string>
#include <vector>

#include "fundora/common.h"

struct shrResult_s {
    bool isSuccess = false;
    int code = 0;  // of a plug-in; 6: what has changed in the catalogs is not known
    std::string message;
    std::vector<common::SharingItem_s> items;  // what each party says
};

enum shrWriteOut_e { shrFindOut, shrFindOutQuickly, shrWritePacket };  // the first one also asks the plug-ins
shrResult_s shrWriteOut(const std::string& folder, int mode, const std::string& text = {});
shrResult_s shrCommitWriteOut(bool isSent, const std::string& folder);  // not sent: all is written again next time

// A model that was last saved before its packet was sent takes that up. What belongs to a later packet, never sent, stays to be sent.
void shrFollowOwnPacket(const std::string& folder);

bool shrBeginReadIn(bool isForgettingCaches);
shrResult_s shrReadIn(const std::string& folder);  // a packet that is cut off, out of its order or read in already changes nothing
bool shrCommitReadIn(bool isSuccess, bool areOptionsReread, bool isNextToCome = false);  // next: another one is read in at once
std::string shrTakeChangedSettings();  // by others, in all read-ins since the last call: profiles, filters … A paragraph for each

// Packets that the model holds, the last one first, are lost to the others: what they brought goes into the next one. Nothing is saved yet.
bool shrTakeBackPackets(const std::vector<std::string>& folders);

struct SharingRequest_s {  // of a .NET program
    int32_t operation;
    char textA[64], folder[1024];
    char itemName[256], itemSecond[1024], itemFirst[1024];
    char textB[2048];
    int32_t values[4];
    char message[512];
};
static_assert(sizeof(SharingRequest_s) == 5972);
int shrRunOperation(SharingRequest_s&);
