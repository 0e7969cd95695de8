namespace Orvane.Art;

/// <summary>
/// Generates the files of one topic, such as all icons. The build runs a group again when its own folder, the Shared
/// folder or one of its <see cref="Inputs"/> has changed. The same code must always generate the same bytes.
/// </summary>
public abstract class ArtGroup
{
    /// <summary>Name of the group's folder in tools/Art.</summary>
    public abstract string Name { get; }

    /// <summary>
    /// Files and folders that the group needs besides its own folder and the Shared folder. Paths are relative to the
    /// repository's root.
    /// </summary>
    public virtual string[] Inputs => [];

    /// <summary>Returns one instance of every class that derives from this class, sorted by name.</summary>
    public static List<ArtGroup> All() =>
        [
            .. typeof(ArtGroup)
                .Assembly.GetTypes()
                .Where(type => type.IsSubclassOf(typeof(ArtGroup)) && !type.IsAbstract)
                .Select(type => (ArtGroup)Activator.CreateInstance(type, nonPublic: true)!)
                .OrderBy(group => group.Name, StringComparer.Ordinal),
        ];

    public abstract void Generate(ArtOutput output);
}
