package yufsdk;

/**
 * The bytes of a record of kyt_sdk/server_api.h, with numbers in the machine's byte order. The
 * record stands at the start of the array. In an output, the library writes only the part that it
 * has filled.
 */
public class YufSdkByteStream {
  public byte[] data_;
  public int offset_; // the size of the record for an input, and 0 for an output
  public int capacity_; // the length of the array
}
