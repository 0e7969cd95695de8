namespace Orvane.Engine;

/// <summary>The log of a client and its file. Any thread may write to it.</summary>
public sealed class LogBook : IDisposable
{
    private const int KeptFiles = 5;
    private const int MinSecretLength = 6;
    private const int MaxRepeats = 3;
    private const int MaxRememberedMessages = 500;
    private const int MaxFileBytes = 5_000_000;
    private const int MaxResumedFileBytes = 1 << 20;
    private const string EndOfRun = "The end";

    private readonly Lock gate = new();
    private readonly HashSet<string> secrets = [];
    private readonly Dictionary<string, int> repeatsOfMessage = [];
    private string folder = "";
    private string about = "";
    private StreamWriter? file;
    private bool writesEndOfRun;

    public event Action<LogLevel, string>? Written;

    /// <summary>
    /// Writes the log to "run.log" in the folder from now on. Earlier files are kept as "run-1.log", "run-2.log" and so
    /// on. If the folder is not writable, there is only no log file.
    /// </summary>
    /// <param name="about">Program and version, for the first line of each file.</param>
    /// <param name="afterCrash">
    /// Continues the file of the previous run if that run crashed. Otherwise a program that crashes at every start
    /// would soon delete the log of its first crash.
    /// </param>
    public void OpenFile(string folder, string about, bool afterCrash = false)
    {
        this.folder = folder;
        this.about = about;
        writesEndOfRun |= afterCrash;
        string path = GetFilePath(age: 0);
        try
        {
            Directory.CreateDirectory(folder);
            bool isContinued = afterCrash && HasCrashed(path);
            if (!isContinued)
                RenameOldFiles();

            var mode = isContinued ? FileMode.Append : FileMode.Create;
            file = new StreamWriter(new FileStream(path, mode, FileAccess.Write, FileShare.Read)) { AutoFlush = true };
            file.WriteLine($"{about}, {TimeProvider.System.GetLocalNow():yyyy-MM-dd HH:mm:ss zzz}");
            if (isContinued)
                Write(LogLevel.Warning, "The run before this one broke off.");
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            Write(LogLevel.Warning, $"No log file can be written in {folder}: {failure.Message}");
        }
    }

    /// <summary>Replaces the secret with *** in all later log lines, also where it is part of a web address.</summary>
    public void Mask(string? secret)
    {
        // Masking a very short text would also hide ordinary words and numbers.
        if (secret == null || secret.Length < MinSecretLength)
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

    /// <summary>
    /// Closes the file. If it can be continued after a crash, its last line says that there was none.
    /// </summary>
    public void Dispose()
    {
        lock (gate)
        {
            try
            {
                if (writesEndOfRun)
                    file?.WriteLine(EndOfRun);
                file?.Dispose();
            }
            catch (IOException)
            {
                // The disk is full, so this problem cannot be logged either.
            }

            file = null;
        }
    }

    /// <summary>
    /// Returns true if the log file belongs to a run that did not end normally. A very large file counts as ended, so
    /// that it does not grow further.
    /// </summary>
    private static bool HasCrashed(string path)
    {
        var previousFile = new FileInfo(path);
        if (!previousFile.Exists || previousFile.Length >= MaxResumedFileBytes)
            return false;
        string? lastLine = File.ReadLines(path).LastOrDefault();
        return lastLine != null && lastLine != EndOfRun;
    }

    private string GetFilePath(int age) => Path.Combine(folder, age == 0 ? "run.log" : $"run-{age}.log");

    /// <summary>Makes room for a new "run.log" by making each file one run older. The oldest file is deleted.</summary>
    private void RenameOldFiles()
    {
        for (int age = KeptFiles - 1; age > 0; age--)
        {
            string newerPath = GetFilePath(age - 1);
            if (File.Exists(newerPath))
                File.Move(newerPath, GetFilePath(age), overwrite: true);
        }
    }

    /// <summary>
    /// Writes a line to the log file. The same warning or error is written only a few times, because a fault that comes
    /// back in every frame would otherwise fill the disk.
    /// </summary>
    private void WriteToFile(LogLevel level, string message)
    {
        int repeats = level == LogLevel.Info ? 0 : CountRepeat(message);
        if (repeats > MaxRepeats)
            return;

        try
        {
            string note = repeats == MaxRepeats ? "(for the last time) " : "";
            file?.WriteLine($"{TimeProvider.System.GetLocalNow():HH:mm:ss.fff} {level, -7} {note}{message}");
            if (file != null && file.BaseStream.Length >= MaxFileBytes)
                StartNextFile(file);
        }
        catch (IOException)
        {
            file = null;
        }
    }

    /// <summary>Returns how often this message has been logged, including this time.</summary>
    private int CountRepeat(string message)
    {
        // Forgetting all messages now and then keeps the memory small. They can then be written again.
        if (repeatsOfMessage.Count >= MaxRememberedMessages)
            repeatsOfMessage.Clear();

        int repeats = repeatsOfMessage.GetValueOrDefault(message) + 1;
        repeatsOfMessage[message] = repeats;
        return repeats;
    }

    private void StartNextFile(StreamWriter fullFile)
    {
        fullFile.Dispose();
        file = null;
        OpenFile(folder, about);
    }
}
