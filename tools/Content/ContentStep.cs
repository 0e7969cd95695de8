namespace Orvane.Content;

/// <summary>The phases of the content build, in order.</summary>
public enum ContentPhase
{
    /// <summary>Converts source files into assets.</summary>
    Import,

    /// <summary>
    /// Writes files for players with <see cref="ContentBuild.Publish"/>. All texts and assets are known now.
    /// </summary>
    Write,

    /// <summary>Looks for mistakes that only show when everything is complete.</summary>
    Check,
}

/// <summary>
/// A step of the content build. The build finds and runs all classes that derive from this one, so a new step need not
/// be listed anywhere.
/// </summary>
public abstract class ContentStep
{
    public abstract ContentPhase Phase { get; }

    public abstract void Run(ContentBuild build);

    /// <summary>
    /// Creates one object of each class in this program that derives from a type, in the order of their names.
    /// </summary>
    internal static List<T> CreateAll<T>() =>
        [
            .. typeof(ContentStep)
                .Assembly.GetTypes()
                .Where(type => !type.IsAbstract && type.IsAssignableTo(typeof(T)))
                .OrderBy(type => type.Name, StringComparer.Ordinal)
                .Select(type => (T)Activator.CreateInstance(type, nonPublic: true)!),
        ];
}
