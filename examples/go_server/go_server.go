// A small game server in Go, to be copied. kyt_sdk/host_languages.h is the manual.
//
//	go build go_server.go
//	./go_server
//
// If the library is installed in a PREFIX of your own, build with
//
//	CGO_CFLAGS=-IPREFIX/include CGO_LDFLAGS='-LPREFIX/lib -Wl,-rpath,PREFIX/lib'
//
// Game id, token and backend come from kyt_sdk_local_conf.xml in the working folder:
// kyt_sdk/start_by_file.h shows one. Ann logs in, plays, and leaves.
package main

// #cgo LDFLAGS: -lkyt_sdk
// #include <kyt_sdk/host_languages.h>
import "C"

import (
	"errors"
	"fmt"
	"os"
	"unsafe"
)

const (
	gameID      = 1234
	worldID     = 1
	accountType = C.KYT_SDK_ACCOUNT_OPENID
	platform    = C.KYT_SDK_PLATFORM_MOBILE
)

// The library keeps no pointer, so a text may stay in Go's memory.
func text(s string) *C.char {
	return (*C.char)(unsafe.Pointer(&append([]byte(s), 0)[0]))
}

func check(what string, result C.int32_t) error {
	if result != 0 {
		return fmt.Errorf("%s answered %d: see ~/.kyt_sdk/TEMP/kyt_sdk.log", what, result)
	}
	return nil
}

type player struct {
	account string
	roleID  C.uint64_t
}

func (p player) logIn(ip uint32, roleName string) error {
	return check("add_user", C.go_kytsdk_anti_add_user(text(p.account), accountType, platform,
		gameID, worldID, 0, p.roleID, nil, C.uint64_t(ip), text(roleName), nil, 0))
}

// Passes on what the protection module in the player's client has sent.
func (p player) sent(packet []byte) error {
	if len(packet) == 0 {
		return nil
	}
	return check("recv_anti_data", C.go_kytsdk_recv_anti_data(text(p.account), accountType,
		platform, gameID, worldID, 0, p.roleID, nil, C.uint32_t(len(packet)),
		unsafe.Pointer(&packet[0]), nil, 0))
}

func (p player) logOut() error {
	return check("del_user", C.go_kytsdk_anti_del_user(text(p.account), accountType, platform,
		gameID, worldID, 0, p.roleID, nil, nil, 0))
}

func serve() error {
	started := C.go_yufsdk_vaj_init(gameID, text("."))
	defer C.go_yufsdk_vaj_unload() // without this, the last packets would be lost
	switch started {
	case 0:
	case C.KYT_SDK_BACKEND_UNREACHABLE:
		fmt.Println("No backend answers. The library keeps trying")
	case C.KYT_SDK_INVALID_INIT_ARGUMENT:
		return errors.New("no kyt_sdk_local_conf.xml in this folder names game, token and backend")
	default:
		return check("the start", started)
	}
	if err := check("init_anti_interf", C.go_kytsdk_init_anti_interf()); err != nil {
		return err
	}

	ann := player{"Ann", 7}
	fmt.Println("Ann logs in")
	if err := ann.logIn(0xC0A80017, "Ann the Brave"); err != nil { // from 192.168.0.23
		return err
	}

	// A real game gets these bytes from its network.
	fmt.Println("Ann's phone has sent a packet. I pass it up")
	packet := "\x00\x00\x00\x01\x00\x27\x00\x00\x00\x07\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00" +
		"I run twice as fast"
	if err := ann.sent([]byte(packet)); err != nil {
		return err
	}

	fmt.Println("Ann leaves")
	return ann.logOut()
}

func main() {
	if err := serve(); err != nil {
		fmt.Fprintln(os.Stderr, err)
		os.Exit(1)
	}
}
