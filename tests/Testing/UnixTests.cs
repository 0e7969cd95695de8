using Xunit;

namespace Orvane.Testing;

/// <summary>A test that is left out on Windows, which lacks what it is about.</summary>
public sealed class UnixFactAttribute : FactAttribute
{
    public UnixFactAttribute(string onWindows) => Skip = OperatingSystem.IsWindows() ? onWindows : null;
}

/// <summary>The same for a table of cases.</summary>
public sealed class UnixTheoryAttribute : TheoryAttribute
{
    public UnixTheoryAttribute(string onWindows) => Skip = OperatingSystem.IsWindows() ? onWindows : null;
}
