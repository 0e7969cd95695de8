namespace Orvane.Art;

/// <summary>
/// Generates the files of one topic, such as all icons. Its code is in the folder with the same name. The build runs a
/// group again when that code, the Shared folder or one of <see cref="Inputs"/> has changed. The same code must always
/// generate the same bytes. <see cref="All"/> finds every class that derives from this class.
/// </summary>
public abstract class ArtGroup
{
    /// <summary>Name of the group's folder in tools/Art.</summary>
    public abstract string Name { get; }

    /// <summary>
    /// Other files and folders whose changes affect the output, as paths from the root of the repository.
    /// </summary>
    public virtual string[] Inputs => [];

    /// <summary>Returns one instance of every group, sorted by name.</summary>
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
