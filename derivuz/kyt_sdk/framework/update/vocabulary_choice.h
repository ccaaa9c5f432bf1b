// Which of its two vocabulary files the text check loads: the encrypted one, unless only a
// plain one is there or the backend offers only that.
#pragma once

#include "derivuz/kyt_sdk/framework/update/known_files.h"
#include "derivuz/kyt_sdk/protocol/config_query.ksb.h"

namespace kyt_sdk_impl::KytSdkVocabularyChoice {

// Any thread asks.
bool is_use_enc_vocabulary();

// By the files in the configuration folder, under the names that the settings give them.
void set_is_use_enc_by_local_file();

// By what the backend offers, once that version is in the folder. Whether it is the other kind: the
// words have to be loaded then, though no file is new.
bool set_is_use_enc_by_cfg_rsp(const ConfigQueryRsp& response, const KnownFiles& known);

// When files have come, from a database or out of an archive: by the folder again, unless the
// backend has chosen.
void choose_again_by_local_file();

}  // namespace kyt_sdk_impl::KytSdkVocabularyChoice
