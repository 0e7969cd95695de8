using System.Runtime.InteropServices;
using System.Security.Cryptography;

namespace Orvane.Engine;

/// <summary>Finds a desktop's answers to what the game asks of its device.</summary>
public static class DesktopDevice
{
    private const string IdFile = "device-id";
    private const string ClaimFile = "in-use";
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
    /// Gives the device the desktop's services. The window adds its clipboard, the program its sign-in.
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

    /// <summary>The id of the profile that lives in the folder, drawn at random on its first day.</summary>
    public static string ReadOrCreateId(string dataFolder)
    {
        var path = Path.Combine(dataFolder, IdFile);
        if (
            File.Exists(path)
            && File.ReadAllText(path).Trim() is { Length: IdLength } stored
            && stored.All(char.IsAsciiHexDigit)
        )
        {
            return stored;
        }

        var id = RandomNumberGenerator.GetHexString(IdLength, lowercase: true);
        Directory.CreateDirectory(dataFolder);
        File.WriteAllText(path + ".new", id);
        File.Move(path + ".new", path, overwrite: true);
        return id;
    }

    /// <summary>
    /// Keeps the profile for this process until the result is disposed of. A device runs its game once: two windows
    /// would pass for one another, and each would change an account that the other believes to know. Null when the
    /// profile is in use.
    /// </summary>
    /// <exception cref="IOException">The folder can't be written.</exception>
    public static IDisposable? Claim(string dataFolder) => LockFile.TryHold(Path.Combine(dataFolder, ClaimFile));

    /// <summary>The language of a locale name such as "ko_KR.UTF-8".</summary>
    public static DeviceLanguage LanguageOf(string? locale)
    {
        var code = locale?.Split('_', '-', '.', ':')[0];
        return Array.Find(Languages, known => known.Code == code)?.Language ?? DeviceLanguage.Unknown;
    }

    // The process runs with the invariant culture, so the framework cannot tell.
    public static DeviceLanguage SystemLanguage()
    {
        if (OperatingSystem.IsWindows())
        {
            var primary = GetUserDefaultUILanguage() & 0x3FF;
            return Array.Find(Languages, known => known.WindowsId == primary)?.Language ?? DeviceLanguage.Unknown;
        }

        string[] variables = ["LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"];
        return LanguageOf(
            variables.Select(Environment.GetEnvironmentVariable).FirstOrDefault(value => !string.IsNullOrEmpty(value))
        );
    }

    [DllImport("kernel32.dll")]
    private static extern ushort GetUserDefaultUILanguage();

    private sealed record KnownLanguage(string Code, int WindowsId, DeviceLanguage Language);
}
