// Fuzzes the reader of downloaded pictures.
#include "engine/draw/bitmap.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const auto bitmap = ReadBitmap({reinterpret_cast<const char*>(data), size});
  // Rejected input is fine, but a picture of 3 by 2 must hold 24 values; widening first prevents a
  // narrower overflow.
  if (bitmap && bitmap->pixels.size() != size_t(bitmap->width) * size_t(bitmap->height) * 4) __builtin_trap();
  return 0;
}
