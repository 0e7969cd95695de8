using System.Diagnostics;

namespace Orvane.Tools;

internal static class Turn
{
    private static readonly TimeSpan MaxWaitingTime = TimeSpan.FromMinutes(10);

    /// <summary>
    /// Waits until no other process has locked the folder, and then locks it. Dispose the result to unlock the folder.
    /// </summary>
    /// <exception cref="IOException">
    /// The folder can't be written, or another process has locked it for ten minutes.
    /// </exception>
    public static IDisposable Take(string folder)
    {
        Directory.CreateDirectory(folder);
        string file = Path.Combine(folder, "turn");
        var waiting = Stopwatch.StartNew();
        while (true)
        {
            try
            {
                return new FileStream(file, FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
            }
            catch (IOException) when (waiting.Elapsed < MaxWaitingTime)
            {
                Thread.Sleep(50);
            }
        }
    }
}
