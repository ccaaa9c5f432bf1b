#include "testing/files/zip_writer.h"

#include <zlib.h>

#include <cstdint>

namespace {

std::string little_endian(uint64_t number, size_t size) {
  std::string bytes;
  for (size_t i = 0; i < size; ++i) bytes += static_cast<char>(number >> 8 * i);
  return bytes;
}
std::string u16(uint64_t number) { return little_endian(number, 2); }
std::string u32(uint64_t number) { return little_endian(number, 4); }

const Bytef* bytes_of(const std::string& text) {
  return reinterpret_cast<const Bytef*>(text.data());
}

std::string deflated(const std::string& text) {
  uLongf size = compressBound(text.size());
  std::string stream(size, '\0');
  compress(reinterpret_cast<Bytef*>(stream.data()), &size, bytes_of(text), text.size());
  return stream.substr(2, size - 6);  // without zlib's own head and checksum
}

}  // namespace

std::string zip(const std::vector<ZipEntry>& entries) {
  constexpr int kVersion = 20, kMadeOnUnix = 3 << 8, kDeflated = 8;
  std::string files, directory;
  for (const auto& [name, content, oddity] : entries) {
    const std::string data = deflated(content);
    const uint32_t crc =
        crc32_z(0, bytes_of(content), content.size()) + (oddity == ZipEntry::kWrongCrc);
    const size_t size = content.size() + (oddity == ZipEntry::kShorterThanItSays);
    const uint32_t mode = oddity == ZipEntry::kLink ? 0120777 : 0100755;
    const std::string head = u16(kVersion) + u16(0) + u16(kDeflated) + u32(0) + u32(crc) +
                             u32(data.size()) + u32(size) + u16(name.size()) + u16(0);
    directory += "PK\1\2" + u16(kMadeOnUnix | kVersion) + head + u16(0) + u16(0) + u16(0) +
                 u32(mode << 16) + u32(files.size()) + name;
    files += "PK\3\4" + head + name + data;
  }
  return files + directory + "PK\5\6" + u32(0) + u16(entries.size()) + u16(entries.size()) +
         u32(directory.size()) + u32(files.size()) + u16(0);
}
