namespace Orvane.Testing;

/// <summary>Paths in the checkout that the tests were built from.</summary>
public static class Repository
{
    // Programs are built into build/bin/PROJECT/any.
    public static string Root { get; } = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../.."));

    public static string BuiltContent { get; } = Path.Combine(Root, "build", "content");
}
