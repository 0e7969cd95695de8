namespace Orvane.Game.Tests;

/// <summary>Jiggle bones make parts of a figure swing, such as a cape.</summary>
public sealed class JiggleBoneTests : IDisposable
{
    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void On_a_screen_that_switches_jiggle_bones_off_a_moved_bone_does_not_swing()
    {
        JiggleBoneMax.bDISABLE = true;
        var bone = AddJiggleBone();

        bone.Position += Vector3.UnitZ;
        game.Step();

        Assert.False(IsSwinging(bone));
    }

    [Fact]
    public void The_jiggle_bones_of_a_figure_in_a_menu_swing_even_if_the_screen_switches_them_off()
    {
        JiggleBoneMax.bDISABLE = true;

        // Menus clear this flag before they create a figure, so that its bones always swing.
        JiggleBoneMax.bSTATIC = false;
        var bone = AddJiggleBone();

        // The bone hangs still until it is moved.
        Assert.False(IsSwinging(bone));
        bone.Position += Vector3.UnitZ;
        game.Step();

        Assert.True(IsSwinging(bone));
    }

    private SceneObject AddJiggleBone()
    {
        var bone = new SceneObject("bone").Add<JiggleBoneMax>().Owner;
        game.Step();
        return bone;
    }

    /// <summary>Returns true if the bone is turned. At rest, its right side points to the right.</summary>
    private static bool IsSwinging(SceneObject bone) => bone.Right.X <= 0.99f;
}
