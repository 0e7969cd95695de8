namespace Orvane.Content;

/// <summary>The phases of the content build, in order.</summary>
public enum ContentPhase
{
    /// <summary>Converts source files into assets.</summary>
    Import,

    /// <summary>
    /// Writes files for players with <see cref="ContentBuild.Publish"/>. At this time, all texts and assets are known.
    /// </summary>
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

    /// <summary>Creates one object of each subclass of a type in this program, sorted by class name.</summary>
    internal static List<T> CreateAll<T>() =>
        [
            .. typeof(ContentStep)
                .Assembly.GetTypes()
                .Where(type => !type.IsAbstract && type.IsAssignableTo(typeof(T)))
                .OrderBy(type => type.Name, StringComparer.Ordinal)
                .Select(type => (T)Activator.CreateInstance(type, nonPublic: true)!),
        ];
}
