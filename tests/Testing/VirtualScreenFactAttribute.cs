using Xunit;

namespace Orvane.Testing;

/// <summary>A test that opens a window, and so runs only where that disturbs nobody.</summary>
public sealed class VirtualScreenFactAttribute : FactAttribute
{
    public VirtualScreenFactAttribute()
    {
        if (Environment.GetEnvironmentVariable("XAUTHORITY")?.Contains("xvfb-run") != true)
            Skip = "It needs the virtual screen of ./test.";
    }
}
