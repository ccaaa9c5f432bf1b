package yufsdk.jni;

/** A game with vaj, a protection product for mobile games: see kyt_sdk/start_by_file.h. */
public class KytSdkVajInitInfo {
  public int game_id;
  public String yuf_sdk_lib_dir;
}
