// KYT_EXPORT marks a function that the game calls. Its name also stands in exports.map.
#pragma once

#define KYT_EXPORT extern "C" __attribute__((visibility("default")))
