using System.Diagnostics;

namespace Orvane.Tools;

/// <summary>
/// Two builds of one folder may run at once, but their tools write the same files. So each waits for its turn.
/// </summary>
internal static class Turn
{
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(10);

    /// <summary>Lasts until it is disposed or the process ends.</summary>
    /// <exception cref="IOException">The folder can't be written, or the turn before never ends.</exception>
    public static IDisposable Take(string folder)
    {
        Directory.CreateDirectory(folder);
        for (var waiting = Stopwatch.StartNew(); ; Thread.Sleep(50))
        {
            try
            {
                return new FileStream(
                    Path.Combine(folder, "turn"),
                    FileMode.OpenOrCreate,
                    FileAccess.Write,
                    FileShare.None
                );
            }
            catch (IOException) when (waiting.Elapsed < Patience)
            {
                // Another tool is at work.
            }
        }
    }
}
