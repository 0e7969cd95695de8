namespace Orvane.Art;

/// <summary>
/// One folder of this tool and all that it makes. It is made again when a file of that folder or of Shared changes, and
/// must come out the same, byte for byte, every time. Every class of this kind is found by itself.
/// </summary>
public abstract class ArtGroup
{
    /// <summary>The name of its folder.</summary>
    public abstract string Name { get; }

    /// <summary>Files and folders of the repository that it is made from besides.</summary>
    public virtual string[] Inputs => [];

    public static List<ArtGroup> All() =>
        [
            .. typeof(ArtGroup)
                .Assembly.GetTypes()
                .Where(type => type.IsSubclassOf(typeof(ArtGroup)) && !type.IsAbstract)
                .Select(type => (ArtGroup)Activator.CreateInstance(type, nonPublic: true)!)
                .OrderBy(group => group.Name, StringComparer.Ordinal),
        ];

    public abstract void Make(ArtOutput output);
}
