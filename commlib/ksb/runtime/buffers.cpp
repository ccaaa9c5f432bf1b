/*
 * Moves numbers between memory and the buffers, most significant byte first. The methods only fix
 * the number's type and pass it to a template, which checks the room before it touches anything.
 * Sequential calls advance the position; write_at() leaves it alone.
 */
#include "commlib/ksb/runtime/buffers.h"

#include "commlib/ksb/runtime/byte_order.h"

namespace {

template <class Number>
int32_t write(KsbWriteBuf& out, Number value) {
  if (out.room() < sizeof value) return ksb::kOutputFull;
  ksb::store_big_endian(out.data + out.position, value);
  out.position += sizeof value;
  return ksb::kOk;
}

template <class Number>
int32_t write_at(KsbWriteBuf& out, Number value, size_t place) {
  // `place` is compared first because `size - place` would wrap round: with a size of 3 and a
  // place of SIZE_MAX it is 4, enough for a uint32_t.
  if (place > out.size || out.size - place < sizeof value) return ksb::kOutputFull;
  ksb::store_big_endian(out.data + place, value);
  return ksb::kOk;
}

template <class Number>
int32_t read(KsbReadBuf& in, Number* value) {
  if (!value) return ksb::kNullPointer;
  if (in.rest() < sizeof *value) return ksb::kInputShort;
  *value = ksb::load_big_endian<Number>(in.data + in.position);
  in.position += sizeof *value;
  return ksb::kOk;
}

}  // namespace

int32_t KsbWriteBuf::write_uint8(uint8_t value) { return write(*this, value); }
int32_t KsbWriteBuf::write_uint16(uint16_t value) { return write(*this, value); }
int32_t KsbWriteBuf::write_uint32(uint32_t value) { return write(*this, value); }
int32_t KsbWriteBuf::write_int32(int32_t value) {
  return write(*this, static_cast<uint32_t>(value));
}
int32_t KsbWriteBuf::write_uint64(uint64_t value) { return write(*this, value); }

int32_t KsbWriteBuf::write_uint16_at(uint16_t value, size_t place) {
  return write_at(*this, value, place);
}
int32_t KsbWriteBuf::write_uint32_at(uint32_t value, size_t place) {
  return write_at(*this, value, place);
}

int32_t KsbReadBuf::read_uint8(uint8_t* value) { return read(*this, value); }
int32_t KsbReadBuf::read_uint16(uint16_t* value) { return read(*this, value); }
int32_t KsbReadBuf::read_uint32(uint32_t* value) { return read(*this, value); }
int32_t KsbReadBuf::read_int32(int32_t* value) {
  // An int32_t may be accessed through its unsigned type, so the bits arrive unchanged: ff ff ff
  // fe reads as -2.
  return read(*this, reinterpret_cast<uint32_t*>(value));
}
int32_t KsbReadBuf::read_uint64(uint64_t* value) { return read(*this, value); }
