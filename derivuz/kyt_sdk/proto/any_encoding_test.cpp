#include <gtest/gtest.h>

#include <string>

#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"

namespace {

// Players' texts may be GBK. Protobuf takes such texts, but it would print a warning to the game's
// standard error if its generated code were built without NDEBUG (cmake/proto.cmake).
TEST(Messages, CarryTextsOfAnyEncodingInSilence) {
  const std::string gbk = "\xc4\xe3\xba\xc3";
  sec_pb_proto::SdkUicMultiTextV5 sent, received;
  sent.set_text_(gbk);
  testing::internal::CaptureStderr();
  EXPECT_TRUE(received.ParseFromString(sent.SerializeAsString()));
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
  EXPECT_EQ(received.text_(), gbk);
}

}  // namespace
