#pragma once

// The JorvRFID card reader: it reads the attendants' keys at a station, and guards the cover at the wheel.
// Its events go out through PostDriverEvent with the codes given here: key in (data1 0), key out (data1 -1)
// and communication error (data1 0), the last also once at every start, before the reader is first heard.
namespace jorvrfid_drv {

// "AUTO" looks for the reader on every free port. Null when it is found on none, unless it shall be searched
// on; a named port is tried for ever. The key is out once the reader has missed it that many times in a row.
void* Init(const char* port, int keyInCode, int keyOutCode, int commErrorCode, int missesUntilOut = 1,
           bool searchesOn = false);
void Destroy(void* handle);

// 0 and the seven bytes of the card that is in; 1 when there is none; -1 without a handle or a place to write
// to.
int GetKeyCode(void* handle, short* index, unsigned char* code);

}  // namespace jorvrfid_drv
