using Xunit;

namespace Orvane.Testing;

/// <summary>A test that is skipped on Windows, for the given reason.</summary>
public sealed class SkipOnWindowsFactAttribute : FactAttribute
{
    public SkipOnWindowsFactAttribute(string onWindows) => Skip = OperatingSystem.IsWindows() ? onWindows : null;
}

/// <summary>A test with a table of cases that is skipped on Windows, for the given reason.</summary>
public sealed class SkipOnWindowsTheoryAttribute : TheoryAttribute
{
    public SkipOnWindowsTheoryAttribute(string onWindows) => Skip = OperatingSystem.IsWindows() ? onWindows : null;
}
