/*
 * Lists printers, reads and checks their settings, and sends finished PDF files to them. Real
 * queues are reached through CUPS functions that are looked up at run time, while the name in
 * pdfPrinter is handled here by copying the file. The calls that need a queue build a Queues_c, a
 * fresh snapshot of the CUPS destinations, and use its pointers only while it lives.
 * PrinterSettings_s carries the choices from one call to the next and can be turned into one line
 * of text and back.
 */
#include "os/printer.h"

#include <cups/cups.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <span>

#include "os/environment.h"
#include "os/library.h"
#include "os/new_file.h"
#include "os/path.h"
#include "os/report.h"

namespace {

// This name is compared exactly and is stored in saved settings, so a change would turn "PDF file"
// in old settings into an unknown queue.
constexpr const char* pdfPrinter = "PDF file";

// The printing system, loaded when it is first asked for; machines without it plot into files.
struct Cups_s {
    // The types come from the CUPS header through decltype, so a pointer has the signature that
    // its calls are compiled against.
    decltype(&cupsGetDests) GetDests;
    decltype(&cupsFreeDests) FreeDests;
    decltype(&cupsGetDest) GetDest;
    decltype(&cupsGetOption) GetOption;
    decltype(&cupsAddOption) AddOption;
    decltype(&cupsFreeOptions) FreeOptions;
    decltype(&cupsPrintFile) PrintFile;
    decltype(&cupsLastErrorString) LastErrorString;
    decltype(&cupsCopyDestInfo) CopyDestInfo;
    decltype(&cupsFreeDestInfo) FreeDestInfo;
    decltype(&cupsCheckDestSupported) CheckDestSupported;
    decltype(&cupsFindDestSupported) FindDestSupported;
    decltype(&cupsLocalizeDestValue) LocalizeDestValue;
    decltype(&ippGetCount) GetCount;
    decltype(&ippGetValueTag) GetValueTag;
    decltype(&ippGetInteger) GetInteger;
    decltype(&ippGetString) GetString;
    // Becomes false as soon as one function is absent. The pointers may be used only while it is
    // true, because some can be null otherwise.
    bool loaded = true;

    Cups_s() {
        void* const module = os::LoadModule("libcups.so.2");
        // Takes the pointer by reference, so its type also gives the type of the cast. A later
        // success does not turn loaded back to true.
        const auto find = [&](auto& function, const char* name) {
            function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(os::FindFunction(module, name));
            loaded = loaded && function;
        };
        find(GetDests, "cupsGetDests");
        find(FreeDests, "cupsFreeDests");
        find(GetDest, "cupsGetDest");
        find(GetOption, "cupsGetOption");
        find(AddOption, "cupsAddOption");
        find(FreeOptions, "cupsFreeOptions");
        find(PrintFile, "cupsPrintFile");
        find(LastErrorString, "cupsLastErrorString");
        find(CopyDestInfo, "cupsCopyDestInfo");
        find(FreeDestInfo, "cupsFreeDestInfo");
        find(CheckDestSupported, "cupsCheckDestSupported");
        find(FindDestSupported, "cupsFindDestSupported");
        find(LocalizeDestValue, "cupsLocalizeDestValue");
        find(GetCount, "ippGetCount");
        find(GetValueTag, "ippGetValueTag");
        find(GetInteger, "ippGetInteger");
        find(GetString, "ippGetString");
    }
};
// The table is built on the first call, once even when threads meet here, and lives until the
// program ends. The library stays loaded with it.
const Cups_s& cups() {
    static const Cups_s functions;
    return functions;
}

// Owns the array that cupsGetDests allocates, hence no copies: two owners would free it twice.
// Pointers from All and Find end with this object.
class Queues_c {  // what the printing system knows at this moment
public:
    Queues_c() : count(cups().loaded ? cups().GetDests(&all) : 0) {}
    ~Queues_c() {
        if (cups().loaded) cups().FreeDests(count, all);
    }
    Queues_c(const Queues_c&) = delete;
    Queues_c& operator=(const Queues_c&) = delete;

    std::span<cups_dest_t> All() const { return {all, static_cast<size_t>(count)}; }
    // The test of count also keeps GetDest from being called through a null pointer, since count
    // is 0 when CUPS is not loaded. The null instance asks for the queue itself.
    cups_dest_t* Find(const std::string& name) const { return count > 0 ? cups().GetDest(name.c_str(), nullptr, count, all) : nullptr; }
    static std::string Option(const cups_dest_t& queue, const char* name) {
        const char* value = cups().GetOption(name, queue.num_options, queue.options);
        return value ? value : "";
    }

private:
    // Must stay declared before count: members are initialized in this order, and count's
    // initializer writes the array's address into all. The other way round, nullptr would
    // overwrite it.
    cups_dest_t* all = nullptr;
    int count;
};

// IPP option names that GetSettings copies from a queue and ListChoices offers. Paper size and
// copies are absent because PrinterSettings_s has fields for them.
constexpr const char* choices[] = {"sides", "print-color-mode", "print-quality", "media-source", "media-type"};

struct Paper_s {
    int code;
    const char* name;
    int width, length;  // tenths of a millimetre
};
// Codes 3 and 17 share one name. From code to name both work; from name to code GetSettings keeps
// the last match, so "na_ledger_11x17in" gives 17.
constexpr Paper_s papers[] = {
    {1, "na_letter_8.5x11in", 2159, 2794},       {3, "na_ledger_11x17in", 2794, 4318},    {5, "na_legal_8.5x14in", 2159, 3556},
    {7, "na_executive_7.25x10.5in", 1842, 2667}, {8, "iso_a3_297x420mm", 2970, 4200},     {9, "iso_a4_210x297mm", 2100, 2970},
    {11, "iso_a5_148x210mm", 1480, 2100},        {12, "jis_b4_257x364mm", 2570, 3640},    {13, "jis_b5_182x257mm", 1820, 2570},
    {17, "na_ledger_11x17in", 2794, 4318},       {24, "na_c_17x22in", 4318, 5588},        {25, "na_d_22x34in", 5588, 8636},
    {26, "na_e_34x44in", 8636, 11176},           {66, "iso_a2_420x594mm", 4200, 5940},    {70, "iso_a6_105x148mm", 1050, 1480},
    {301, "iso_a1_594x841mm", 5940, 8410},       {302, "iso_a0_841x1189mm", 8410, 11890},
};

// A measured size wins over the paper code, but only when both sides are above 0. The result is ""
// for a code that the table does not have, and PrintFile then sends no media option.
std::string mediaOf(const os::PrinterSettings_s& settings) {
    if (settings.paperWidth > 0 && settings.paperLength > 0) {
        // In tenths of a millimetre. 216 x 279 mm arrives as 2160 x 2790, which is 1 and 4 away
        // from 2159 x 2794, so it becomes na_letter_8.5x11in.
        constexpr int tolerance = 15;                                               // callers may know whole millimetres only
        const auto standard = std::ranges::find_if(papers, [&](const Paper_s& p) {  // most queues know no other sizes
            return std::abs(p.width - settings.paperWidth) <= tolerance && std::abs(p.length - settings.paperLength) <= tolerance;
        });
        if (standard != std::end(papers)) return standard->name;
        const auto millimetres = [](int tenths) {
            // Writes a decimal only when there is one: 1000 by 2005 becomes "Custom.100x200.5mm".
            return std::to_string(tenths / 10) + (tenths % 10 ? "." + std::to_string(tenths % 10) : "");
        };
        return "Custom." + millimetres(settings.paperWidth) + "x" + millimetres(settings.paperLength) + "mm";
    }
    const auto paper = std::ranges::find(papers, settings.paperSize, &Paper_s::code);
    return paper == std::end(papers) ? "" : paper->name;
}

// Texts of settings: name=value;…, with % and two digits for what would end a field
std::string escaped(std::string_view text) {
    std::string out;
    for (const char c : text) {
        if (std::string_view("%;=\n\r").find(c) == std::string_view::npos) {
            out += c;
        } else {
            constexpr const char* digits = "0123456789ABCDEF";
            // ';' is 0x3B and becomes "%3B". '%' is escaped as well, so that a name which contains
            // "%3B" itself comes back unchanged.
            out += {'%', digits[c >> 4 & 15], digits[c & 15]};
        }
    }
    return out;
}

std::string unescaped(std::string_view text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        int code = 0;
        // Both characters after '%' must be read as one hexadecimal number. Otherwise the '%' is
        // kept as it stands, so "50%" remains "50%".
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(&text[i + 1], &text[i + 3], code, 16).ptr == &text[i + 3]) {
            out += static_cast<char>(code);
            i += 2;
        } else {
            out += text[i];
        }
    }
    return out;
}

// One table of names and fields serves ToText, with const settings, and FromText, which writes
// through the pointers. The pointers refer to the argument, so it has to outlive the array.
// Changed names would no longer match texts saved earlier.
template <class Settings>
auto numbers(Settings& settings) {
    return std::array{std::pair("orientation", &settings.orientation),
                      std::pair("paper", &settings.paperSize),
                      std::pair("length", &settings.paperLength),
                      std::pair("width", &settings.paperWidth),
                      std::pair("scale", &settings.scale),
                      std::pair("copies", &settings.copies)};
}

}  // namespace

// The printer comes first because FromText recognizes a text by that beginning. Defaults with the
// printer "A;B" start as "printer=A%3BB;orientation=1;paper=9;length=0".
std::string os::PrinterSettings_s::ToText() const {
    std::string text = "printer=" + escaped(printer);
    for (const auto& [name, value] : numbers(*this)) text += std::string(";") + name + "=" + std::to_string(*value);
    text += ";fields=" + std::to_string(fields);
    for (const auto& [name, value] : options) text += ";option." + escaped(name) + "=" + escaped(value);
    return text;
}

// Fields that are absent keep their defaults and unknown names are skipped. A field without '=' or
// a number with other characters behind it rejects the whole text.
std::optional<os::PrinterSettings_s> os::PrinterSettings_s::FromText(std::string_view text) {
    if (!text.starts_with("printer=")) return std::nullopt;
    PrinterSettings_s settings;
    while (!text.empty()) {
        const std::string_view field = text.substr(0, text.find(';'));
        // The last field has no ';' behind it, so its size plus one would go past the end without
        // the min.
        text.remove_prefix(std::min(field.size() + 1, text.size()));
        const size_t sign = field.find('=');
        if (sign == std::string_view::npos) return std::nullopt;
        const std::string_view name = field.substr(0, sign), value = field.substr(sign + 1);
        // The number must use up the whole value: "12" is read, while "12x" and an empty value
        // fail.
        const auto read = [&](auto& number) {
            return std::from_chars(value.data(), value.data() + value.size(), number).ptr == value.data() + value.size() && !value.empty();
        };
        if (name == "printer") settings.printer = unescaped(value);
        // 7 is the length of "option."; what follows is the escaped name.
        if (name.starts_with("option.")) settings.options[unescaped(name.substr(7))] = unescaped(value);
        if (name == "fields" && !read(settings.fields)) return std::nullopt;
        for (const auto& [known, number] : numbers(settings))
            if (name == known && !read(*number)) return std::nullopt;
    }
    return settings;
}

std::vector<os::Printer_s> os::ListPrinters() {
    std::vector<Printer_s> printers;
    const Queues_c queues;
    for (const cups_dest_t& queue : queues.All()) {
        // The scheme of the device address decides what counts as local: usb, parallel and file
        // do, others such as ipp do not.
        const std::string port = Queues_c::Option(queue, "device-uri");
        printers.push_back({queue.name, port, port.starts_with("usb:") || port.starts_with("parallel:") || port.starts_with("file:")});
    }
    printers.push_back({pdfPrinter, "FILE:", true});
    return printers;
}

std::string os::DefaultPrinter() {
    const Queues_c queues;
    const auto found = std::ranges::find_if(queues.All(), [](const cups_dest_t& queue) { return queue.is_default != 0; });
    // The name is copied into the returned string before queues frees the array that it lies in.
    return found == queues.All().end() ? pdfPrinter : found->name;
}

std::optional<os::PrinterSettings_s> os::GetSettings(std::string_view printer) {
    PrinterSettings_s settings;
    settings.printer = printer;
    // Answered before CUPS is asked, so that it works on machines without it.
    if (printer == pdfPrinter) return settings;
    const Queues_c queues;
    const cups_dest_t* queue = queues.Find(settings.printer);
    if (!queue) return std::nullopt;
    // A medium that the table does not have leaves paperSize at its default, 9.
    const std::string media = Queues_c::Option(*queue, "media");
    for (const Paper_s& paper : papers)
        if (media == paper.name) settings.paperSize = paper.code;
    // An option that is absent arrives as "", for which atoi gives 0, so copies stays at 1.
    if (const int copies = std::atoi(Queues_c::Option(*queue, "copies").c_str()); copies > 0) settings.copies = copies;
    for (const char* name : choices)
        if (std::string value = Queues_c::Option(*queue, name); !value.empty()) settings.options[name] = std::move(value);
    return settings;
}

// An unknown queue, "PDF file" or a machine without CUPS gives an empty map. An option without
// values gets no entry, since offered[name] is reached only for a value.
os::PrinterChoices_t os::ListChoices(std::string_view printer) {
    PrinterChoices_t offered;
    const Queues_c queues;
    cups_dest_t* queue = queues.Find(std::string(printer));
    cups_dinfo_t* info = queue ? cups().CopyDestInfo(nullptr, queue) : nullptr;
    if (!info) return offered;
    for (const char* name : choices) {
        ipp_attribute_t* values = cups().FindDestSupported(nullptr, queue, info, name);
        for (int i = 0; values && i < cups().GetCount(values); ++i) {
            const ipp_tag_t kind = cups().GetValueTag(values);
            // Values such as print-quality are numbers, for which GetString has no text. They are
            // written as digits, the form in which an option is later sent.
            const bool isNumber = kind == IPP_TAG_ENUM || kind == IPP_TAG_INTEGER;
            const char* word = isNumber ? nullptr : cups().GetString(values, i, nullptr);
            if (!isNumber && !word) continue;
            const std::string value = isNumber ? std::to_string(cups().GetInteger(values, i)) : word;
            const char* text = cups().LocalizeDestValue(nullptr, queue, info, name, value.c_str());
            offered[name].push_back({value, text ? text : value});
        }
    }
    // info came from cupsCopyDestInfo and is freed here; the attributes in values belong to it and
    // were needed until now.
    cups().FreeDestInfo(info);
    return offered;
}

bool os::Validate(PrinterSettings_s& settings) {
    settings.copies = std::max(settings.copies, 1);
    if (settings.printer == pdfPrinter) {
        // "file" is the one option that PrintFile reads for this printer.
        std::erase_if(settings.options, [](const auto& option) { return option.first != "file"; });
        return true;
    }
    const Queues_c queues;
    cups_dest_t* queue = queues.Find(settings.printer);
    if (!queue) return false;
    // When the queue gives no information, the options stay unchecked and the result is still
    // true.
    if (cups_dinfo_t* info = cups().CopyDestInfo(nullptr, queue)) {
        std::erase_if(settings.options, [&](const auto& option) {
            return !cups().CheckDestSupported(nullptr, queue, info, option.first.c_str(), option.second.c_str());
        });
        cups().FreeDestInfo(info);
    }
    return true;
}

bool os::PrintFile(const PrinterSettings_s& settings, const std::string& pdfFile, std::string_view title) {
    if (settings.printer == pdfPrinter) {
        // The option "file" names the target; else it gets the document's name.
        const auto asked = settings.options.find("file");
        std::string name(title.empty() ? "document" : title);
        // The title becomes one file name, so "a/b" turns into "a_b". Without the cast, bytes of
        // UTF-8 letters could be negative where char is signed, and would be replaced as control
        // characters.
        std::ranges::replace_if(
            name, [](char c) { return static_cast<unsigned char>(c) < ' ' || c == '/' || c == '\\'; }, '_');
        const std::string target =
            asked == settings.options.end() ? KnownFolder(Folder_e::Documents) + "/" + name + ".pdf" : PathForWriting(asked->second);
        if (CopyFile(pdfFile, target)) return true;
        Report("Error: cannot write " + target);
        return false;
    }
    const Queues_c queues;
    if (!queues.Find(settings.printer)) {
        Report("Error: no such printer: " + settings.printer);
        return false;
    }
    cups_option_t* options = nullptr;
    // AddOption may move the array and returns the new count, so both go into the next call. It
    // copies the texts, which lets temporaries be passed.
    int count = cups().AddOption("copies", std::to_string(std::max(settings.copies, 1)).c_str(), 0, &options);
    if (const std::string media = mediaOf(settings); !media.empty()) count = cups().AddOption("media", media.c_str(), count, &options);
    // These come last: cupsAddOption replaces an option of the same name, so "media" or "copies"
    // in the map overrides the value set above.
    for (const auto& [name, value] : settings.options) count = cups().AddOption(name.c_str(), value.c_str(), count, &options);
    // cupsPrintFile returns the job's number, and 0 when the queue did not accept it.
    const int job = cups().PrintFile(settings.printer.c_str(), pdfFile.c_str(), std::string(title).c_str(), count, options);
    if (job == 0) Report("Error: " + settings.printer + " does not take the document: " + cups().LastErrorString());
    cups().FreeOptions(count, options);
    return job != 0;
}
