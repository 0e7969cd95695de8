using System.Diagnostics;

namespace Orvane.Tools;

/// <summary>
/// Lets only one tool at a time write to a folder. Two builds may run at once, and their tools write the same files.
/// </summary>
internal static class Turn
{
    private static readonly TimeSpan MaxWaitingTime = TimeSpan.FromMinutes(10);

    /// <summary>
    /// Waits until no other tool uses the folder, and reserves it. The reservation ends when the result is disposed of,
    /// or when the process ends.
    /// </summary>
    /// <exception cref="IOException">The folder can't be written, or another tool uses it for too long.</exception>
    public static IDisposable Take(string folder)
    {
        Directory.CreateDirectory(folder);
        string file = Path.Combine(folder, "turn");
        var waiting = Stopwatch.StartNew();
        while (true)
        {
            try
            {
                // The system lets only one process open the file.
                return new FileStream(file, FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
            }
            catch (IOException) when (waiting.Elapsed < MaxWaitingTime)
            {
                Thread.Sleep(50);
            }
        }
    }
}
