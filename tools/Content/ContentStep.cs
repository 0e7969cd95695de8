namespace Orvane.Content;

/// <summary>The phases of the content build, in order.</summary>
public enum ContentPhase
{
    /// <summary>Converts source files into assets.</summary>
    Import,

    /// <summary>Writes the files that players download. In this phase, all texts and assets are known.</summary>
    Write,

    /// <summary>Looks for mistakes that can only be found when all files are complete.</summary>
    Check,
}

/// <summary>
/// A step of the content build. The build finds and runs all subclasses, so new steps need no registration.
/// </summary>
public abstract class ContentStep
{
    public abstract ContentPhase Phase { get; }

    public abstract void Run(ContentBuild build);

    /// <summary>Creates an object of each class that derives from T, sorted by class name.</summary>
    internal static List<T> CreateAll<T>() =>
        [
            .. typeof(ContentStep)
                .Assembly.GetTypes()
                .Where(type => !type.IsAbstract && type.IsAssignableTo(typeof(T)))
                .OrderBy(type => type.Name, StringComparer.Ordinal)
                .Select(type => (T)Activator.CreateInstance(type, nonPublic: true)!),
        ];
}
