#pragma once

// Packets of shared models, beside the handler of "corpa/model/exchange.h". Each leads from one baseline to the next, by name, and is read
// in by a model that stands at the first.

#include <string>
#include <vector>

namespace model {

struct PacketState_s {
    std::string before, after;  // both empty: no packet, or not shared
};
PacketState_s StateOfPacket(const std::string& folder);
PacketState_s StateOfModel();                          // after: of a write-out that isn't committed
std::string BaselineOf(const std::string& modelFile);  // of a closed model; empty: not shared

void AwaitNextPacket();        // before the commit of a read-in: another one follows at once, and what all of them touch waits for that
bool HasCome(int id);          // with the packet that is being read in
std::string WriterOfPacket();  // that is being read in; empty: none is

// Packets that the model holds, the last one first, are lost to the others. What they brought counts as changed here, since before them.
bool TakeBackPackets(const std::vector<std::string>& folders);

int CheckPacket(const std::string& folder);  // what a read-in would answer as its error; changes nothing

}  // namespace model
