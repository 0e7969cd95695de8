namespace Orvane.Wire;

/// <summary>
/// The values that client, service and content tool must agree on, each replaceable through an environment variable.
/// They hide data from a casual look; they do not protect it.
/// </summary>
public static class WireSettings
{
    /// <summary>ORVANE_DATA_SALT: the salt of every data file, in hexadecimal.</summary>
    public static ReadOnlyMemory<byte> DataSalt { get; } = ReadBytes("DATA_SALT", "9b37e6c28f51d4a7e09c3b68f2d715");

    /// <summary>
    /// ORVANE_DATA_PASSPHRASE: the pass phrase of a data file, where "{file}" stands for the file's own name.
    /// </summary>
    public static string DataPassPhrase { get; } = Read("DATA_PASSPHRASE", "{file}");

    /// <summary>ORVANE_SCRAMBLE_BLOCK_KEYS: eight keys of eight bytes, in hexadecimal.</summary>
    public static ReadOnlyMemory<byte> ScrambleBlockKeys { get; } =
        ReadBytes(
            "SCRAMBLE_BLOCK_KEYS",
            "52c72ba1e599776ee46abeda99a5c004e14870a2756fcf0dbcd0e2f3de514ff7"
                + "ebf162a5065c7d88ce3a2c482d769b8a11573373876dc972c1ed310934bb86ab"
        );

    /// <summary>ORVANE_SCRAMBLE_BYTE_KEYS: sixteen keys of one byte, in hexadecimal.</summary>
    public static ReadOnlyMemory<byte> ScrambleByteKeys { get; } =
        ReadBytes("SCRAMBLE_BYTE_KEYS", "556490fe40a465b9c9c516fd39844f49");

    private static byte[] ReadBytes(string name, string builtIn) =>
        Read(name, builtIn) is var hex && hex.Length == builtIn.Length
            ? Convert.FromHexString(hex)
            : throw new FormatException($"ORVANE_{name} must have {builtIn.Length} hexadecimal digits.");

    private static string Read(string name, string builtIn) =>
        Environment.GetEnvironmentVariable("ORVANE_" + name) is { Length: > 0 } value ? value : builtIn;
}
