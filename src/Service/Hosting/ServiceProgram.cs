using System.Runtime.InteropServices;

namespace Orvane.Service;

/// <summary>
/// The service runs from files of its own in the data folder, since it may outlive its game: an update is unpacked over
/// the game's. Each build has a folder there, because a service that makes way for another still has its files in use
/// as that starts.
/// </summary>
internal sealed class ServiceProgram(string dataFolder, string build)
{
    /// <summary>The game's own.</summary>
    public static readonly string Origin = typeof(ServiceProgram).Assembly.Location;

    private readonly string folder = Path.Combine(HomeIn(dataFolder), build);

    /// <summary>
    /// Until the service runs, only one game may start it: another build's would sweep its files away. Null when it is
    /// another's turn.
    /// </summary>
    /// <exception cref="IOException">The folder can't be written.</exception>
    public static FileStream? TakeTurn(string dataFolder) =>
        LockFile.TryHold(Path.Combine(Directory.CreateDirectory(HomeIn(dataFolder)).FullName, "turn"));

    /// <summary>Gives the file to start, to whoever has the turn.</summary>
    public string Prepare()
    {
        // First, so that an update needs no more room on the disk.
        foreach (string other in Directory.GetDirectories(HomeIn(dataFolder)).Where(other => other != folder))
            Remove(other);

        Directory.CreateDirectory(folder);
        foreach (string file in FindParts())
        {
            string own = Path.Combine(folder, Path.GetFileName(file));
            byte[] content = File.ReadAllBytes(file);
            if (!File.Exists(own) || !content.AsSpan().SequenceEqual(File.ReadAllBytes(own)))
                File.WriteAllBytes(own, content);
        }

        return Path.Combine(folder, Path.GetFileName(Origin));
    }

    /// <summary>What the service's own list names, with the symbols, and that list.</summary>
    private static IEnumerable<string> FindParts()
    {
        string home = Path.GetDirectoryName(Origin)!,
            self = Path.GetFileNameWithoutExtension(Origin);
        string list = File.ReadAllText(Path.Combine(home, $"{self}.deps.json"));

        // A build that serves several systems keeps the libraries of each apart.
        string libraries = Path.Combine(home, "runtimes", RuntimeInformation.RuntimeIdentifier, "native");
        return Directory
            .GetFiles(home)
            .Concat(Directory.Exists(libraries) ? Directory.GetFiles(libraries) : [])
            .Where(file =>
                Path.GetFileName(file) is var name
                && (
                    name.StartsWith($"{self}.", StringComparison.Ordinal)
                    || Lists(name)
                    || Lists(Path.ChangeExtension(name, ".dll"))
                )
            );

        bool Lists(string name) => list.Contains($"{name}\"", StringComparison.Ordinal);
    }

    private static string HomeIn(string dataFolder) => Path.Combine(dataFolder, "program");

    private static void Remove(string earlier)
    {
        try
        {
            Directory.Delete(earlier, recursive: true);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // It is still in use, and the next start tries again.
        }
    }
}
