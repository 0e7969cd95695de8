namespace Orvane.Game.Tests;

/// <summary>Jiggle bones make parts of a figure swing, such as a cape.</summary>
public sealed class JiggleBoneTests
{
    /// <summary>Jiggle bones make parts of a figure swing, such as a cape.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_jiggle_bone_swings_after_a_move_unless_all_of_them_are_switched_off(bool areSwitchedOff)
    {
        using var game = new TestClient();

        // This switch is for all jiggle bones.
        JiggleBoneMax.bSTATIC = areSwitchedOff;
        var bone = new SceneObject("bone").Add<JiggleBoneMax>().Owner;
        game.Step();
        Assert.True(IsAtRest());

        // A swinging bone turns towards a weight on a spring, which stays behind for a moment.
        bone.Position = Vector3.UnitZ;
        game.Step();

        Assert.Equal(areSwitchedOff, IsAtRest());

        // A bone at rest is not turned, so its right side points to the right.
        bool IsAtRest() => bone.Right.X > 0.99f;
    }
}
