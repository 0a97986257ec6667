#pragma once

// Sharing without a sharing service: through a folder that all users can reach. It holds a copy of the model, with which others join, and
// the packets, numbered from 00001. Each follows the one before, so whoever writes out has read in all others first.

void shrShareByFolder(const char* method);  // as the service calls its own: "SharingUI.TarvoStartSharing", "SharingUI.ReadIn"…

// A model that was opened may stand before the packet that it has sent last: see to it before anything changes.
void shrFollowSentPacket();
