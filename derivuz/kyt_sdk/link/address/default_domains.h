// The host names of the proxies, for games that give none. A deployment builds with names of its
// own: it copies this file, changes the names, and passes the copy to the build, as in
// cmake -DKYT_SDK_DEFAULT_DOMAINS=/home/me/domains.h
#pragma once

#include "derivuz/kyt_sdk/link/address/proxy.h"

namespace kyt_sdk_impl {

// By NetworkType: the data centre's network, and any other.
inline constexpr ProxyDomains kDefaultDomains[] = {
    {"data.idc.invalid", "busi.idc.invalid", "test-data.idc.invalid", "test-busi.idc.invalid"},
    {"data.net.invalid", "busi.net.invalid", "test-data.net.invalid", "test-busi.net.invalid"},
};

// For games with the mobile protection product, by area: 0 is public, and 1 is Asia.
inline constexpr ProxyDomains kVajDomains[] = {
    {"data.net.invalid", "", "test-data.net.invalid", ""},
    {"data.asia.invalid", "", "test-data.asia.invalid", ""},
};

inline constexpr RegionDomains kDomesticInside = {
    {"data.domestic-idc.invalid", "busi.domestic-idc.invalid", "test-data.domestic-idc.invalid",
     "test-busi.domestic-idc.invalid"},
    kDataCentreNetwork};
inline constexpr RegionDomains kDomesticOutside = {
    {"data.domestic.invalid", "busi.domestic.invalid", "test-data.domestic.invalid",
     "test-busi.domestic.invalid"},
    kOtherNetwork};
inline constexpr RegionDomains kAbroadNear = {
    {"data.near.invalid", "busi.near.invalid", "test-data.near.invalid", "test-busi.near.invalid"},
    kOtherNetwork};
inline constexpr RegionDomains kAbroadFar = {
    {"data.far.invalid", "busi.far.invalid", "test-data.far.invalid", "test-busi.far.invalid"},
    kOtherNetwork};

// By the region and the distributor that a game gives in its YufSdkServerDeploymentInfo
// (include/kyt_sdk/server_api.h).
inline constexpr struct {
  int32_t region;
  int32_t distributor;
  const RegionDomains& domains;
} kRegions[] = {
    {101, 1, kDomesticInside}, {101, 1000, kDomesticOutside}, {102, 1, kAbroadNear},
    {102, 1000, kAbroadNear},  {103, 1, kAbroadNear},         {103, 1000, kAbroadNear},
    {104, 1, kAbroadNear},     {104, 1000, kAbroadNear},      {200, 1, kAbroadNear},
    {200, 1000, kAbroadNear},  {300, 1, kAbroadFar},          {300, 1000, kAbroadFar},
    {400, 1, kAbroadFar},      {400, 1000, kAbroadFar},
};

}  // namespace kyt_sdk_impl
