namespace Orvane.Content;

/// <summary>The content build runs its phases in this order.</summary>
public enum ContentPhase
{
    Import,
    Write,
    Check,
}

/// <summary>A step of the content build. The build runs all subclasses, so new steps need no registration.</summary>
public abstract class ContentStep
{
    public abstract ContentPhase Phase { get; }

    public abstract void Run(ContentBuild build);

    internal static List<T> InstantiateSubclassesOf<T>() =>
        [
            .. typeof(ContentStep)
                .Assembly.GetTypes()
                .Where(type => !type.IsAbstract && type.IsAssignableTo(typeof(T)))
                .OrderBy(type => type.Name, StringComparer.Ordinal)
                .Select(type => (T)Activator.CreateInstance(type, nonPublic: true)!),
        ];
}
