namespace Orvane.Art;

/// <summary>
/// Generates the files of one topic, such as all icons. The build runs a group again when its source code or one of its
/// <see cref="Inputs"/> has changed.
/// </summary>
public abstract class ArtGroup
{
    /// <summary>Name of the group's folder in tools/Art.</summary>
    public abstract string Name { get; }

    /// <summary>
    /// Files and folders outside the group's own folder that affect its output. Paths are relative to the repository's
    /// root.
    /// </summary>
    public virtual string[] Inputs => [];

    public static List<ArtGroup> All() =>
        [
            .. typeof(ArtGroup)
                .Assembly.GetTypes()
                .Where(type => type.IsSubclassOf(typeof(ArtGroup)) && !type.IsAbstract)
                .Select(type => (ArtGroup)Activator.CreateInstance(type, nonPublic: true)!)
                .OrderBy(group => group.Name, StringComparer.Ordinal),
        ];

    /// <summary>
    /// Writes the files of the group. They are not in the repository, but every developer must get the same files. So
    /// use a fixed seed for random numbers.
    /// </summary>
    public abstract void Generate(ArtOutput output);
}
