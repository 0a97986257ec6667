#pragma once

// Reads the members of an analysis model from a file of another program. Each one goes to the callback "importedMember", in metres.

#include <memory>
#include <string>

namespace analysis {

class Importer_i {
public:
    virtual ~Importer_i() = default;
    virtual void SetFormat(const std::string&) = 0;  // "ifc"; "stp": CIS/2
    virtual int Read(const std::string& file) = 0;   // how many members; 0: the format is not known, or the file has none
    virtual const std::string& Problem() const = 0;  // why there are none
};
std::unique_ptr<Importer_i> CreateImporter();

}  // namespace analysis
