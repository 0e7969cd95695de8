using Xunit;

namespace Orvane.Testing;

/// <summary>A test that opens a window. It runs only on a virtual screen, where the window disturbs nobody.</summary>
public sealed class VirtualScreenFactAttribute : FactAttribute
{
    public VirtualScreenFactAttribute()
    {
        if (Environment.GetEnvironmentVariable("XAUTHORITY")?.Contains("xvfb-run") != true)
            Skip = "It needs the virtual screen of ./test.";
    }
}
