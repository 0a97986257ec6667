#pragma once

// The objects of a reference file one after the other, as the clash check wants them.

#include <memory>
#include <vector>

#include "intakor/reference_file.h"

namespace Intakor {

class ForeignObjectCursor {  // ascending identifiers
public:
    explicit ForeignObjectCursor(std::shared_ptr<const ReferenceFile> file) : file(std::move(file)) {}
    bool fetch() { return ++next <= file->GetCount(); }  // false at the end
    int getForeignObjectID() const { return file->GetFirst() + next - 1; }
    Intaka::ReferenceObjectClass getReferenceObjectClass() const { return file->GetClass(getForeignObjectID()); }
    void getBoundingBox(double box[6]) const;  // minimum, maximum

private:
    std::shared_ptr<const ReferenceFile> file;
    int next = 0;
};

class ForeignObjectSolid {  // u32 points, u32 faces, the points as three doubles each, and for each face u32 holes, u32 n and n indices
public:
    int getType() const { return type; }  // 2 closed, 3 open
    const uint8_t* getBytes(unsigned* length) const { return *length = static_cast<unsigned>(bytes.size()), bytes.data(); }

    int type = 3;
    std::vector<uint8_t> bytes;
};

class SolidCursor {  // only objects with faces
public:
    explicit SolidCursor(std::shared_ptr<const ReferenceFile> file) : file(std::move(file)) {}
    bool fetch();
    int getForeignObjectID() const { return file->GetFirst() + next - 1; }
    const ForeignObjectSolid& getSolid() const { return solid; }  // valid until the next fetch

private:
    std::shared_ptr<const ReferenceFile> file;
    int next = 0;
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

ForeignObjectSolid SolidOf(const ReferenceFile&, int foreignObject);  // in its place; without bytes when it has no faces

}  // namespace Intakor
