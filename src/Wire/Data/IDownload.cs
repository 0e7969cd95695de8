namespace Orvane.Wire;

/// <summary>A finished download from which a data file can be read.</summary>
public interface IDownload
{
    string? a_strURL { get; }

    byte[]? a_vBytes { get; }

    JsonNode? GetJSON();
}
