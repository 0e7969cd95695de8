namespace Orvane.Wire;

/// <summary>
/// The values that client, service and content tool must agree on, each replaceable through an environment variable. They hide data
/// from a casual look; they do not protect it.
/// </summary>
public static class WireSettings
{
    /// <summary>ORVANE_DATA_SALT: the salt of every data file, in hexadecimal.</summary>
    public static ReadOnlyMemory<byte> DataSalt { get; } = Convert.FromHexString(Read("DATA_SALT", "9b37e6c28f51d4a7e09c3b68f2d715"));

    /// <summary>ORVANE_DATA_PASSPHRASE: the pass phrase of a data file, where "{file}" stands for the file's own name.</summary>
    public static string DataPassPhrase { get; } = Read("DATA_PASSPHRASE", "{file}");

    private static string Read(string name, string builtIn) =>
        Environment.GetEnvironmentVariable("ORVANE_" + name) is { Length: > 0 } value ? value : builtIn;
}
