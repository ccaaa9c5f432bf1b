import java.io.File;
import java.net.URL;
import java.net.URLClassLoader;
import java.util.ArrayList;
import java.util.Arrays;

/**
 * Launcher JAR:JAR GAME WORD... runs a game as an application server would: in a class loader of
 * its own, of which the library's threads know nothing.
 */
public class Launcher {
  public static void main(String[] words) throws Exception {
    ArrayList<URL> jars = new ArrayList<>();
    for (String jar : words[0].split(":")) jars.add(new File(jar).toURI().toURL());
    ClassLoader own = new URLClassLoader(jars.toArray(new URL[0]), null);
    Object arguments = Arrays.copyOfRange(words, 2, words.length);
    own.loadClass(words[1]).getMethod("main", String[].class).invoke(null, arguments);
  }
}
