#pragma once

// Printers of the machine, and "PDF file", which is always there, so that plotting works everywhere.

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace os {

struct PrinterSettings_s {
    std::string printer{};
    int orientation = 1;                  // 2: landscape
    int paperSize = 9;                    // paper code; 9: A4
    int paperLength = 0, paperWidth = 0;  // tenths of a millimetre; 0: as the code says
    int scale = 100, copies = 1;
    uint32_t fields = 0;  // bits of the fields that were set
    std::map<std::string, std::string> options{};

    std::string ToText() const;  // one line, for settings
    static std::optional<PrinterSettings_s> FromText(std::string_view);
    friend bool operator==(const PrinterSettings_s&, const PrinterSettings_s&) = default;
};

struct Printer_s {
    std::string name, port;
    bool local = true;
};
std::vector<Printer_s> ListPrinters();
std::string DefaultPrinter();
std::optional<PrinterSettings_s> GetSettings(std::string_view printer);
struct PrinterChoice_s {
    std::string value, text;  // text: as a user reads it
};
using PrinterChoices_t = std::map<std::string, std::vector<PrinterChoice_s>>;  // by option
PrinterChoices_t ListChoices(std::string_view printer);                        // what it offers beside the size of the paper, if anything
bool Validate(PrinterSettings_s&);  // drops options that the queue does not know; false only for an unknown printer
bool PrintFile(const PrinterSettings_s&, const std::string& pdfFile, std::string_view title);

}  // namespace os
