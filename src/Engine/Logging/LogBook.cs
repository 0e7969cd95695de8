namespace Orvane.Engine;

/// <summary>The log of a client and its file. Any thread may write to it.</summary>
public sealed class LogBook : IDisposable
{
    private const int KeptFiles = 5;
    private const int MinSecretLength = 6;
    private const int MaxRepeats = 3;
    private const int MaxRememberedMessages = 500;
    private const int MaxFileBytes = 5_000_000;

    private readonly Lock gate = new();
    private readonly HashSet<string> secrets = [];
    private readonly Dictionary<string, int> repeatsOfMessage = [];
    private string folder = "";
    private string about = "";
    private StreamWriter? file;

    public event Action<LogLevel, string>? Written;

    /// <summary>
    /// Writes the log to "run.log" in the folder from now on. Earlier files are kept as "run-1.log", "run-2.log" and so
    /// on. If the folder is not writable, there is only no log file.
    /// </summary>
    /// <param name="about">Program and version, for the first line of each file.</param>
    public void OpenFile(string folder, string about)
    {
        this.folder = folder;
        this.about = about;
        try
        {
            Directory.CreateDirectory(folder);
            RenameOldFiles();
            var stream = new FileStream(GetFilePath(age: 0), FileMode.Create, FileAccess.Write, FileShare.Read);
            file = new StreamWriter(stream) { AutoFlush = true };
            file.WriteLine($"{about}, {TimeProvider.System.GetLocalNow():yyyy-MM-dd HH:mm:ss zzz}");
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

    public void Dispose()
    {
        lock (gate)
        {
            try
            {
                file?.Dispose();
            }
            catch (IOException)
            {
                // The disk is full, so this problem cannot be logged either.
            }

            file = null;
        }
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
