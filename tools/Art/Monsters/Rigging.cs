namespace Orvane.Art.Monsters;

/// <summary>Short ways to build the skeletons of monsters.</summary>
internal static class Rigging
{
    /// <summary>Adds a bone by its place in centimetres.</summary>
    public static Skeleton Joint(this Skeleton bones, string name, string parent, Vector3 place) =>
        bones.Add(name, parent, place * Monster.Centimetre);

    /// <summary>Adds bones "name_1", "name_2" and so on, that swing by themselves; the last place is the tip.</summary>
    public static Skeleton Dangling(
        this Skeleton bones,
        string name,
        string parent,
        float stiffness,
        float weight,
        params Vector3[] places
    )
    {
        string[] names = [.. Enumerable.Range(1, places.Length - 1).Select(link => $"{name}_{link}")];
        foreach (var (link, bone) in names.Index())
            bones.Joint(bone, link == 0 ? parent : names[link - 1], places[link]);
        return bones.Lag(new Chain(names, places[^1] * Monster.Centimetre) { Stiffness = stiffness, Weight = weight });
    }

    /// <summary>The three docking points, for a monster whose name plate floats at that many centimetres.</summary>
    public static Skeleton Docked(this Skeleton bones, float top) =>
        bones
            .Dock("dock_hit", "chest", bones.At("chest"))
            .Dock("dock_head", "head", bones.At("head") with { Y = top * Monster.Centimetre })
            .Dock("dock_feet", "root", Vector3.Zero);
}
