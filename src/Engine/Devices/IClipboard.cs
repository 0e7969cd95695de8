namespace Orvane.Engine;

public interface IClipboard
{
    string Text { get; set; }
}

/// <summary>The clipboard of a client without a window.</summary>
public sealed class PrivateClipboard : IClipboard
{
    public string Text { get; set; } = "";
}
