namespace Orvane.Content;

public enum ContentPhase
{
    /// <summary>Sources become bundle entries.</summary>
    Import,

    /// <summary>
    /// All texts and assets are known by now. Files are written with <see cref="ContentBuild.Publish"/>.
    /// </summary>
    Write,
    Check,
}

/// <summary>
/// One step or rule of the content build. Every class of this kind in the tool is run; nothing lists them.
/// </summary>
public abstract class ContentStep
{
    public abstract ContentPhase Phase { get; }

    public abstract void Run(ContentBuild build);

    internal static List<T> AllOfKind<T>() =>
        [
            .. typeof(ContentStep)
                .Assembly.GetTypes()
                .Where(type => !type.IsAbstract && type.IsAssignableTo(typeof(T)))
                .OrderBy(type => type.Name, StringComparer.Ordinal)
                .Select(type => (T)Activator.CreateInstance(type, nonPublic: true)!),
        ];
}
