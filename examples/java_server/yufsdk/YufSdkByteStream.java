package yufsdk;

/**
 * The bytes of a record of kyt_sdk/server_api.h, with numbers in the machine's byte order. The
 * record stands at the start of the array. Of an output, the library writes only what it has
 * filled.
 */
public class YufSdkByteStream {
  public byte[] data_;
  public int offset_; // of an input, the size of its record; of an output, 0
  public int capacity_; // the length of the array
}
