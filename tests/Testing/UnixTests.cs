using Xunit;

namespace Orvane.Testing;

/// <summary>A test that is skipped on Windows, for the given reason.</summary>
public sealed class UnixFactAttribute : FactAttribute
{
    public UnixFactAttribute(string onWindows) => Skip = OperatingSystem.IsWindows() ? onWindows : null;
}

/// <summary>A test with a table of cases that is skipped on Windows, for the given reason.</summary>
public sealed class UnixTheoryAttribute : TheoryAttribute
{
    public UnixTheoryAttribute(string onWindows) => Skip = OperatingSystem.IsWindows() ? onWindows : null;
}
