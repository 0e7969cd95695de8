using System.Runtime.InteropServices;
using System.Security.Cryptography;

namespace Orvane.Engine;

/// <summary>Gives a client access to the services of a desktop computer.</summary>
public static class DesktopDevice
{
    private const string IdFile = "device-id";
    private const string LockFileName = "in-use";
    private const int IdLength = 32;

    private static readonly KnownLanguage[] Languages =
    [
        new("zh", 0x04, DeviceLanguage.Chinese),
        new("de", 0x07, DeviceLanguage.German),
        new("en", 0x09, DeviceLanguage.English),
        new("es", 0x0A, DeviceLanguage.Spanish),
        new("fr", 0x0C, DeviceLanguage.French),
        new("ja", 0x11, DeviceLanguage.Japanese),
        new("ko", 0x12, DeviceLanguage.Korean),
    ];

    /// <summary>
    /// Sets the folders and services of the device. The clipboard is set by the window, and the sign-in by the program.
    /// </summary>
    public static void Install(Device device, string dataFolder, string shippedFolder, ProgramSettings settings)
    {
        device.DataFolder = dataFolder;
        device.ShippedFolder = shippedFolder;
        device.Settings = settings;
        device.Id = ReadOrCreateId(dataFolder);
        Log.Mask(device.Id);
        device.Language = SystemLanguage();
        device.Network = new DesktopNetworkState(settings.ServiceAddress);
        device.Notifications = new DesktopNotifications();
        device.Browser = new SystemBrowser();
    }

    /// <summary>
    /// Returns the id that is stored in the data folder. If there is none or it is damaged, a new random id is stored.
    /// </summary>
    public static string ReadOrCreateId(string dataFolder)
    {
        string path = Path.Combine(dataFolder, IdFile);
        if (File.Exists(path))
        {
            string storedId = File.ReadAllText(path).Trim();
            bool isValid = storedId.Length == IdLength && storedId.All(char.IsAsciiHexDigit);
            if (isValid)
                return storedId;
        }

        // The id is written to another file first, so that the real one is never incomplete.
        string newId = RandomNumberGenerator.GetHexString(IdLength, lowercase: true);
        string temporaryPath = path + ".new";
        Directory.CreateDirectory(dataFolder);
        File.WriteAllText(temporaryPath, newId);
        File.Move(temporaryPath, path, overwrite: true);
        return newId;
    }

    /// <summary>
    /// Reserves the data folder for this process until the result is disposed. Returns null if another process uses it.
    /// Two games with the same device id would confuse the service, and change the same account without knowing of each
    /// other.
    /// </summary>
    /// <exception cref="IOException">The folder is not writable.</exception>
    public static IDisposable? Claim(string dataFolder) => LockFile.TryHold(Path.Combine(dataFolder, LockFileName));

    /// <summary>Returns the language of a locale name such as "ko_KR.UTF-8".</summary>
    public static DeviceLanguage LanguageOf(string? locale)
    {
        string? code = locale?.Split('_', '-', '.', ':')[0];
        return Array.Find(Languages, known => known.Code == code)?.Language ?? DeviceLanguage.Unknown;
    }

    /// <summary>
    /// Returns the language of the operating system. CultureInfo cannot tell, because the program runs with the
    /// invariant culture.
    /// </summary>
    public static DeviceLanguage SystemLanguage()
    {
        if (OperatingSystem.IsWindows())
        {
            // The lower ten bits are the language, and the others its region.
            int languageId = GetUserDefaultUILanguage() & 0x3FF;
            return Array.Find(Languages, known => known.WindowsId == languageId)?.Language ?? DeviceLanguage.Unknown;
        }

        string[] variableNames = ["LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"];
        var values = variableNames.Select(Environment.GetEnvironmentVariable);
        return LanguageOf(values.FirstOrDefault(value => !string.IsNullOrEmpty(value)));
    }

    [DllImport("kernel32.dll")]
    private static extern ushort GetUserDefaultUILanguage();

    private sealed record KnownLanguage(string Code, int WindowsId, DeviceLanguage Language);
}
