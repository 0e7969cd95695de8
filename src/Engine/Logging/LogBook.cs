namespace Orvane.Engine;

/// <summary>A client's log lines and their file. Other threads may write to it.</summary>
public sealed class LogBook : IDisposable
{
    private const int RunsKept = 5;
    private const int ShortestSecret = 6;
    private const int MostRepeats = 3;
    private const int MostRemembered = 500;
    private const int LargestFile = 5_000_000;
    private const int MostResumed = 1 << 20;
    private const string End = "The end";

    private readonly Lock gate = new();
    private readonly HashSet<string> secrets = [];
    private readonly Dictionary<string, int> recent = [];
    private string folder = "",
        about = "";
    private StreamWriter? file;
    private bool marksEnd;

    public event Action<LogLevel, string>? Written;

    /// <summary>
    /// Starts "run.log" in the folder and moves the earlier runs up. A folder that can't be written costs only the
    /// file.
    /// </summary>
    /// <param name="about">Whose log it is and of which version, for the head of each file.</param>
    /// <param name="afterCrash">
    /// Goes on in the file of a run that broke off, so that one that crashes at every start can't push out the log of
    /// its first crash.
    /// </param>
    public void OpenFile(string folder, string about, bool afterCrash = false)
    {
        (this.folder, this.about) = (folder, about);
        string Run(int back) => Path.Combine(folder, back == 0 ? "run.log" : $"run-{back}.log");
        try
        {
            Directory.CreateDirectory(folder);
            bool resumes = afterCrash && BrokeOff(Run(0));
            marksEnd |= afterCrash;
            for (int back = RunsKept - 1; back > 0 && !resumes; back--)
            {
                if (File.Exists(Run(back - 1)))
                    File.Move(Run(back - 1), Run(back), overwrite: true);
            }

            file = new StreamWriter(
                new FileStream(Run(0), resumes ? FileMode.Append : FileMode.Create, FileAccess.Write, FileShare.Read)
            )
            {
                AutoFlush = true,
            };
            file.WriteLine($"{about}, {TimeProvider.System.GetLocalNow():yyyy-MM-dd HH:mm:ss zzz}");
            if (resumes)
                Write(LogLevel.Warning, "The run before this one broke off.");
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            Write(LogLevel.Warning, $"No log file can be written in {folder}: {failure.Message}");
        }
    }

    public void Mask(string? secret)
    {
        // Masking a very short text would blot out ordinary words and numbers.
        if (secret is not { Length: >= ShortestSecret })
            return;
        lock (gate)
        {
            secrets.Add(secret);
            secrets.Add(Uri.EscapeDataString(secret));
        }
    }

    public void Write(LogLevel level, string message)
    {
        lock (gate)
        {
            foreach (string secret in secrets)
                message = message.Replace(secret, "***");
            WriteToFile(level, message);
        }

        Written?.Invoke(level, message);
    }

    public void Dispose()
    {
        lock (gate)
        {
            try
            {
                if (marksEnd)
                    file?.WriteLine(End);
                file?.Dispose();
            }
            catch (IOException)
            {
                // The disk is full, and there is nowhere left to say so.
            }

            file = null;
        }
    }

    private static bool BrokeOff(string path) =>
        new FileInfo(path) is { Exists: true, Length: < MostResumed }
        && File.ReadLines(path).LastOrDefault() is not (null or End);

    private void WriteToFile(LogLevel level, string message)
    {
        // Hooks that fail in every frame must not fill the disk.
        if (recent.Count >= MostRemembered)
            recent.Clear();
        int repeats =
            level == LogLevel.Info
                ? 0
                : recent[message] = Math.Min(recent.GetValueOrDefault(message) + 1, MostRepeats + 1);
        if (repeats > MostRepeats)
            return;
        try
        {
            string last = repeats == MostRepeats ? "(for the last time) " : "";
            file?.WriteLine($"{TimeProvider.System.GetLocalNow():HH:mm:ss.fff} {level, -7} {last}{message}");
            if (file is not { BaseStream.Length: >= LargestFile })
                return;

            // It goes on in a new file, and the oldest is given up.
            file.Dispose();
            file = null;
            OpenFile(folder, about);
        }
        catch (IOException)
        {
            file = null;
        }
    }
}
