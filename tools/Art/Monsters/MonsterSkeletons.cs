namespace Orvane.Art.Monsters;

internal static class MonsterSkeletons
{
    /// <summary>
    /// Adds a bone. "position" is in centimetres from the origin of the skeleton, not from the parent bone.
    /// </summary>
    public static Skeleton AddJoint(this Skeleton bones, string name, string parent, Vector3 position) =>
        bones.AddBone(name, parent, position * Monster.Centimetre);

    /// <summary>
    /// Adds a chain of bones that swings by itself, such as a tail. Its bones are called "name_1", "name_2" and so on.
    /// </summary>
    /// <param name="stiffness">How strongly the chain is pulled back to its pose: 15 for cloth, 400 for an ear.</param>
    /// <param name="weight">Share of gravity that pulls the chain down, from 0 to 1.</param>
    /// <param name="positions">The last position is the tip of the chain, which has no bone.</param>
    public static Skeleton AddDanglingBones(
        this Skeleton bones,
        string name,
        string parent,
        float stiffness,
        float weight,
        params Vector3[] positions
    )
    {
        string[] names = [.. Enumerable.Range(1, positions.Length - 1).Select(link => $"{name}_{link}")];
        foreach (var (link, bone) in names.Index())
            bones.AddJoint(bone, link == 0 ? parent : names[link - 1], positions[link]);
        return bones.AddChain(
            new BoneChain(names, positions[^1] * Monster.Centimetre) { Stiffness = stiffness, GravityShare = weight }
        );
    }

    /// <summary>Adds the points to which the game attaches effects.</summary>
    /// <param name="namePlateHeight">Height of the one over the head and of the name plate, in centimetres.</param>
    public static Skeleton AddDocks(this Skeleton bones, float namePlateHeight) =>
        bones
            .AddDock("dock_hit", "chest", bones.PositionOf("chest"))
            .AddDock("dock_head", "head", bones.PositionOf("head") with { Y = namePlateHeight * Monster.Centimetre })
            .AddDock("dock_feet", "root", Vector3.Zero);
}
