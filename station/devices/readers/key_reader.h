#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "link/guarded.h"

// A reader of the attendants' keys. Its news come as the reader events of device_codes.h.
class TKeyReader {
public:
    virtual ~TKeyReader() = default;

    // 0 and the key's index and bytes (7 or 8); 1 when no key is in; -1 without a place to write to.
    virtual int GetKeyCode(int* index, unsigned char* code) = 0;
};

// The key in a reader, which the reader's thread puts in and takes out.
class TKeySlot : public TKeyReader {
public:
    int GetKeyCode(int* index, unsigned char* code) override;

protected:
    explicit TKeySlot(int readerType) : readerType(readerType) {}

    bool HasKey() const { return key.Get().has_value(); }
    // Each posts its event, and does nothing when the slot is like that already.
    bool InsertKey(std::vector<uint8_t> code, int index = 0);  // false while another one is in
    void RemoveKey();

private:
    struct TKey {
        int Index;
        std::vector<uint8_t> Code;
    };

    const int readerType;
    TGuarded<std::optional<TKey>> key;
};
