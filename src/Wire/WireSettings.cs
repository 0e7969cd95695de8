namespace Orvane.Wire;

/// <summary>
/// Keys that the client, the service and the content build must share. Each can be replaced with an environment
/// variable. They keep curious players from reading data files and messages, but give no real protection.
/// </summary>
public static class WireSettings
{
    /// <summary>The salt of all data files. ORVANE_DATA_SALT replaces it, in hexadecimal digits.</summary>
    public static ReadOnlyMemory<byte> DataSalt { get; } = ReadBytes("DATA_SALT", "9b37e6c28f51d4a7e09c3b68f2d715");

    /// <summary>
    /// The pass phrase of data files, in which "{file}" stands for the name of the file. ORVANE_DATA_PASSPHRASE
    /// replaces it.
    /// </summary>
    public static string DataPassPhrase { get; } = Read("DATA_PASSPHRASE", "{file}");

    /// <summary>
    /// Eight keys of eight bytes, which scramble messages. ORVANE_SCRAMBLE_BLOCK_KEYS replaces them, in hexadecimal
    /// digits.
    /// </summary>
    public static ReadOnlyMemory<byte> ScrambleBlockKeys { get; } =
        ReadBytes(
            "SCRAMBLE_BLOCK_KEYS",
            "52c72ba1e599776ee46abeda99a5c004e14870a2756fcf0dbcd0e2f3de514ff7"
                + "ebf162a5065c7d88ce3a2c482d769b8a11573373876dc972c1ed310934bb86ab"
        );

    /// <summary>
    /// Sixteen keys of one byte, which scramble the last bytes of messages. ORVANE_SCRAMBLE_BYTE_KEYS replaces them, in
    /// hexadecimal digits.
    /// </summary>
    public static ReadOnlyMemory<byte> ScrambleByteKeys { get; } =
        ReadBytes("SCRAMBLE_BYTE_KEYS", "556490fe40a465b9c9c516fd39844f49");

    /// <summary>
    /// Reads hexadecimal digits from an environment variable. They must be as many as the default has.
    /// </summary>
    private static byte[] ReadBytes(string name, string defaultValue)
    {
        var digits = Read(name, defaultValue);
        if (digits.Length != defaultValue.Length)
            throw new FormatException($"ORVANE_{name} must have {defaultValue.Length} hexadecimal digits.");

        return Convert.FromHexString(digits);
    }

    /// <summary>Returns the value of an environment variable, or the default if it is missing or empty.</summary>
    private static string Read(string name, string defaultValue)
    {
        var value = Environment.GetEnvironmentVariable("ORVANE_" + name);
        return string.IsNullOrEmpty(value) ? defaultValue : value;
    }
}
