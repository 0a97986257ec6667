#pragma once

// Whose file it is. Several firms may send the same frame, and each changes only what he has told himself. Files of this program tell in a
// comment from which model they come, where their format has comments; some formats have a head that names the firm.

#include <string>
#include <string_view>

struct qzSender_s {
    std::string model, head;  // empty: the file doesn't tell it
    std::string origin;       // the same for all copies of his model; empty: they are copies of the open one, too
    std::string content;      // a word for all that the file has
    std::string parted;       // if it is a copy of the open model, or that of it: both have the parts with GUIDs before this one
};

std::string qzSenderComment();                   // for a file that is written, without the signs of a comment
void qzRenewSender();                            // whoever has a copy of the model is another one from now on
void qzNoteSendingModel(std::string_view file);  // that is read
void qzNoteSenderOfHead(const std::string&);
qzSender_s qzTakeSender();
