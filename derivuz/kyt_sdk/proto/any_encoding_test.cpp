#include <gtest/gtest.h>

#include <string>

#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"

namespace {

// Games write in GBK too. Protobuf takes such texts, but complains of them in a debug build.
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
