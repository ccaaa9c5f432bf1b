import java.io.File;
import java.net.URL;
import java.net.URLClassLoader;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.HashSet;
import java.util.Set;

/**
 * Launcher JAR:JAR GAME WORD... runs a game as an application server would: in a class loader of
 * its own, which the library's threads don't know. The property "late" names classes whose first
 * load fails for want of memory.
 */
public class Launcher {
  public static void main(String[] words) throws Exception {
    ArrayList<URL> jars = new ArrayList<>();
    for (String jar : words[0].split(":")) jars.add(new File(jar).toURI().toURL());
    Set<String> late = new HashSet<>(Arrays.asList(System.getProperty("late", "").split(":")));
    ClassLoader own = new URLClassLoader(jars.toArray(new URL[0]), null) {
      @Override
      protected Class<?> findClass(String name) throws ClassNotFoundException {
        if (late.remove(name)) throw new OutOfMemoryError(name);
        return super.findClass(name);
      }
    };
    Object arguments = Arrays.copyOfRange(words, 2, words.length);
    own.loadClass(words[1]).getMethod("main", String[].class).invoke(null, arguments);
  }
}
