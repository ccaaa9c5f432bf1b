#include "commlib/ksb/runtime/xml/file_text.h"

#include <gtest/gtest.h>

#include "commlib/ksb/runtime/result.h"
#include "testing/files/temp_root.h"

namespace {

TEST(FileText, IsTheWholeFile) {
  const TempRoot root;
  const std::string path = root.path() + "/settings.xml";
  const std::string content("a\0b\r\n", 5);
  FILE* file = fopen(path.c_str(), "wb");
  fwrite(content.data(), 1, content.size(), file);
  fclose(file);

  char* text = nullptr;
  EXPECT_EQ(ksb_load_file(&text, path.c_str()), 0);
  EXPECT_EQ(std::string(text, content.size() + 1), content + '\0');
  ksb_free_file_text(&text);
  EXPECT_EQ(text, nullptr);
  ksb_free_file_text(&text);
  remove(path.c_str());

  EXPECT_EQ(ksb_load_file(&text, path.c_str()), ksb::kCannotRead);
  EXPECT_EQ(ksb_load_file(&text, root.path().c_str()), ksb::kCannotRead) << "a folder";
}

TEST(FileText, IsShortWhenTheFileYieldsLessThanItsSize) {
  constexpr char kHalfEmpty[] = "/sys/devices/system/cpu/online";  // has fewer bytes than it says
  char* text = nullptr;
  EXPECT_EQ(ksb_load_file(&text, kHalfEmpty), ksb::kShortFile);
  ksb_free_file_text(&text);
}

}  // namespace
