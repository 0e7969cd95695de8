using System.Runtime.InteropServices;

namespace Orvane.Service;

/// <summary>
/// Copies the service's program into the data folder. The service runs from there, because it can outlive the game, and
/// an update must be able to overwrite the game's own files. Each build has a folder of its own: when a new build
/// replaces a running service, the files of the old one are still in use.
/// </summary>
internal sealed class ServiceProgram(string dataFolder, string build)
{
    /// <summary>The service's program file in the folder of the game.</summary>
    public static readonly string Origin = typeof(ServiceProgram).Assembly.Location;

    private readonly string buildFolder = Path.Combine(ProgramsFolder(dataFolder), build);

    /// <summary>
    /// Makes sure that only one game at a time starts the service, because games of different builds would delete each
    /// other's copies. Returns null if another game is starting it.
    /// </summary>
    /// <exception cref="IOException">The folder cannot be written.</exception>
    public static FileStream? TryLockStart(string dataFolder)
    {
        var programsFolder = Directory.CreateDirectory(ProgramsFolder(dataFolder));
        return LockFile.TryHold(Path.Combine(programsFolder.FullName, "turn"));
    }

    /// <summary>
    /// Copies the program, and returns the file to start. The caller must have the lock of <see cref="TryLockStart"/>.
    /// </summary>
    public string Prepare()
    {
        // Old builds are deleted first, so that an update needs no additional space on the disk.
        foreach (string folder in Directory.GetDirectories(ProgramsFolder(dataFolder)))
        {
            if (folder != buildFolder)
                TryDelete(folder);
        }

        Directory.CreateDirectory(buildFolder);
        foreach (string file in FindProgramFiles())
        {
            string copy = Path.Combine(buildFolder, Path.GetFileName(file));
            byte[] content = File.ReadAllBytes(file);
            bool isUpToDate = File.Exists(copy) && content.AsSpan().SequenceEqual(File.ReadAllBytes(copy));
            if (!isUpToDate)
                File.WriteAllBytes(copy, content);
        }

        return Path.Combine(buildFolder, Path.GetFileName(Origin));
    }

    /// <summary>
    /// Returns the service's own files, and all libraries that are listed in its deps.json file, with their symbols.
    /// </summary>
    private static IEnumerable<string> FindProgramFiles()
    {
        string gameFolder = Path.GetDirectoryName(Origin)!;
        string serviceName = Path.GetFileNameWithoutExtension(Origin);
        string dependencies = File.ReadAllText(Path.Combine(gameFolder, $"{serviceName}.deps.json"));
        IEnumerable<string> files = Directory.GetFiles(gameFolder);

        // A build for several systems has the native libraries of each system in a folder of their own.
        string nativeFolder = Path.Combine(gameFolder, "runtimes", RuntimeInformation.RuntimeIdentifier, "native");
        if (Directory.Exists(nativeFolder))
            files = files.Concat(Directory.GetFiles(nativeFolder));
        return files.Where(IsProgramFile);

        bool IsProgramFile(string file)
        {
            string name = Path.GetFileName(file);
            return name.StartsWith($"{serviceName}.", StringComparison.Ordinal)
                || IsDependency(name)
                || IsDependency(Path.ChangeExtension(name, ".dll"));
        }

        bool IsDependency(string name) => dependencies.Contains($"{name}\"", StringComparison.Ordinal);
    }

    private static string ProgramsFolder(string dataFolder) => Path.Combine(dataFolder, "program");

    private static void TryDelete(string folder)
    {
        try
        {
            Directory.Delete(folder, recursive: true);
        }
        catch (Exception exception) when (exception is IOException or UnauthorizedAccessException)
        {
            // A service is still running from this folder. The next start tries again.
        }
    }
}
