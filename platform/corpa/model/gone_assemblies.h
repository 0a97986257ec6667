#pragma once

// Assemblies are known by the marks of their parts. When such a mark goes over to another shape, a number that no assembly carries any more
// still tells of the parts as they were: what is built of the new ones is something else, and must not get it.

#include <map>
#include <string>

namespace model {

class GoneAssemblies_c {  // as the model has noted them
public:
    GoneAssemblies_c();
    void BeginChange() { ++change; }
    void NoteChanged(const std::string& markOfPart) { changed[markOfPart] = change; }
    void NoteGone(const std::string& number) { gone.try_emplace(number, change); }
    void NoteCarried(const std::string& number) { gone.erase(number); }
    bool IsAnyGone() const { return !gone.empty(); }
    bool HeldAnother(const std::string& number,
                     const std::string& markOfPart) const;  // under this mark, while something carried the number
    void Store() const;

private:
    int change = 0;                      // counts the runs in which marks went over to other shapes
    std::map<std::string, int> changed;  // in which of them a mark did so last
    std::map<std::string, int> gone;     // since which of them nothing carries a number
};

}  // namespace model
