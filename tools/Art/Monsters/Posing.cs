namespace Orvane.Art.Monsters;

/// <summary>Short ways to say what the poses and motions of monsters say all the time.</summary>
internal static class Posing
{
    /// <summary>Where the right hand reaches, and how what it holds is turned.</summary>
    public static Pose Right(this Pose pose, float x, float y, float z, float pitch, float yaw = 0, float roll = 0) =>
        pose.Reach("hand_r", x, y, z).Aim("hand_r", pitch, yaw, roll);

    public static Pose Left(this Pose pose, float x, float y, float z, float pitch, float yaw = 0, float roll = 0) =>
        pose.Reach("hand_l", x, y, z).Aim("hand_l", pitch, yaw, roll);

    /// <summary>The right hand as told, and the left as its mirror image.</summary>
    public static Pose Hands(this Pose pose, float x, float y, float z, float pitch, float yaw = 0, float roll = 0) =>
        pose.Both(side => side.Right(x, y, z, pitch, yaw, roll));

    public static Pose Jaw(this Pose pose, float degrees) => pose.Turn("jaw", degrees);

    public static Pose Raised(this Pose pose, float metres) => pose + Pose.Rest.Move("root", 0, metres, 0);

    public static Pose Sized(this Pose pose, string bone, float size) => pose.Scale(bone, size, size, size);

    public static Motion Effect(this Motion motion, float time, string effect) => motion.Event(time, $"ExecFX(@Prefabs/FX/{effect})");

    /// <summary>Adds a bone by its place in centimetres.</summary>
    public static Skeleton Joint(this Skeleton bones, string name, string parent, Vector3 place) =>
        bones.Add(name, parent, place * Monster.Centimetre);

    /// <summary>Adds bones "name_1", "name_2" and so on, that swing by themselves; the last place is the tip.</summary>
    public static Skeleton Dangling(this Skeleton bones, string name, string parent, float stiffness, float weight, params Vector3[] places)
    {
        string[] names = [.. Enumerable.Range(1, places.Length - 1).Select(link => $"{name}_{link}")];
        foreach (var (link, bone) in names.Index())
            bones.Joint(bone, link == 0 ? parent : names[link - 1], places[link]);
        return bones.Lag(new Chain(names, places[^1] * Monster.Centimetre) { Stiffness = stiffness, Weight = weight });
    }

    /// <summary>The three docking points, for a monster whose name plate floats at that many centimetres.</summary>
    public static Skeleton Docked(this Skeleton bones, float top) => bones
        .Dock("dock_hit", "chest", bones.At("chest"))
        .Dock("dock_head", "root", Vector3.UnitY * top * Monster.Centimetre)
        .Dock("dock_feet", "root", Vector3.Zero);
}
