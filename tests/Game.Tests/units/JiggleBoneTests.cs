namespace Orvane.Game.Tests;

public sealed class JiggleBoneTests
{
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_jiggle_bone_swings_after_a_move_unless_it_is_switched_off(bool obeys)
    {
        using var game = new TestClient();
        JiggleBoneMax.bSTATIC = obeys;
        var bone = new SceneObject("bone").Add<JiggleBoneMax>().Owner;
        game.Step();
        Assert.Equal(1, bone.Right.X, 0.001f);

        bone.Position = Vector3.UnitZ;
        game.Step();

        Assert.Equal(obeys, bone.Right.X > 0.99f);
    }
}
