#pragma once

// Walks over the objects of a reference file, as the clash check and the filters want them.

#include <cstdint>
#include <memory>
#include <string>

#include "intakor/reference_file.h"

namespace Intakor {

class ForeignObjectSolid {  // in the form of the clash files
public:
    int getType() const { return type; }  // 2 closed, 3 open
    const uint8_t* getBytes(unsigned* length) const {
        *length = static_cast<unsigned>(bytes.size());
        return reinterpret_cast<const uint8_t*>(bytes.data());
    }

    int type = 3;
    std::string bytes;
};

class ForeignObjectCursor {  // ascending identifiers
public:
    explicit ForeignObjectCursor(std::shared_ptr<const ReferenceFile> file) : file(std::move(file)) {}
    bool fetch();  // false at the end
    int getForeignObjectID() const { return id; }
    Intaka::ReferenceObjectClass getReferenceObjectClass() const;
    void getBoundingBox(double (&box)[6]) const;  // minimum, maximum; metres

private:
    std::shared_ptr<const ReferenceFile> file;
    int id = -1;
};

class SolidCursor {  // only objects with faces
public:
    explicit SolidCursor(std::shared_ptr<const ReferenceFile> file) : file(std::move(file)) {}
    bool fetch();
    int getForeignObjectID() const { return id; }
    const ForeignObjectSolid& getSolid() const { return solid; }  // until the next fetch

private:
    std::shared_ptr<const ReferenceFile> file;
    int id = -1;
    ForeignObjectSolid solid;
};

class ForeignObjectImportDB {
public:
    explicit ForeignObjectImportDB(std::shared_ptr<const ReferenceFile> file) : file(std::move(file)) {}
    std::unique_ptr<ForeignObjectCursor> createForeignObjectCursor() const { return std::make_unique<ForeignObjectCursor>(file); }
    std::unique_ptr<SolidCursor> createSolidCursor() const { return std::make_unique<SolidCursor>(file); }

private:
    std::shared_ptr<const ReferenceFile> file;
};

}  // namespace Intakor
