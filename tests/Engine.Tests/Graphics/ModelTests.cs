namespace Orvane.Engine.Tests;

public sealed class ModelTests : IDisposable
{
    private readonly TestClient game = new();

    public ModelTests() => TestModels.Open(TestModels.Figure(TestModels.Slide("pose", 1, 3, 3)));

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_model_node_can_change_its_mesh_and_carries_attached_objects()
    {
        var figure = game.Make(
            """
            <model src="figure" play="pose">
              <node name="root"><SphereCollider /></node>
              <node name="arm"><object name="torch" position="0 1 0" /></node>
              <node name="body" mesh="figure:blue" />
            </model>
            """
        );
        game.Step();
        Assert.Equal("made/root/arm/torch", figure.FindDescendant("torch")!.Path);
        Near.Equal(new Vector3(3, 1, 0), figure.FindDescendant("torch")!.Position);
        Assert.Equal("blue", Assert.Single(figure.FindAll<Renderer>()).Mesh!.Name);
    }

    [Fact]
    public void Every_copy_of_a_model_uses_its_own_bones_and_missing_bones_fall_back_to_the_root()
    {
        var first = game.Make("<model src='figure' graph='unit'/>");
        var corner = new Vertex(Vector3.Zero);
        Near.Equal(Vector3.Zero, first.Find<SkinnedMeshRenderer>()!.ToWorld(corner));
        var skin = first.Clone().Find<SkinnedMeshRenderer>()!;
        skin.Owner.Parent!.FindDescendant("arm")!.Position = new Vector3(0, 5, 0);
        Near.Equal(new Vector3(0, 5, 0), skin.ToWorld(corner));

        (skin.Bones, skin.RootBone) = ([null], new SceneObject("root") { Position = Vector3.One });
        Near.Equal(Vector3.One, skin.ToWorld(corner));
    }

    [Theory]
    [InlineData("<model src='figure'><node name='leg'/></model>", "no node \"leg\"")]
    [InlineData("<model src='figure' play='dance'/>", "no clip \"dance\"")]
    [InlineData("<model src='figure'><node name='body' mesh='figure:green'/></model>", "no such Mesh")]
    public void Wrong_names_in_a_model_layout_are_reported(string layout, string message)
    {
        game.ExpectError(message);
        game.Make(layout);
    }

    [Fact]
    public void A_modified_mesh_copy_gets_new_bounds_and_normals_and_the_original_is_unchanged()
    {
        var original = Assets.Find<Mesh>("figure:red")!;
        var copy = original.Copy();
        copy.SetPositions([.. copy.GetPositions().Select(point => new Vector3(point.X, 2, point.Y))]);
        copy.RecalculateNormals();
        Assert.Equal((2, Vector3.UnitY), (copy.Bounds.Min.Y, copy.Chunks[0].Levels[0].Vertices[0].Normal));
        Assert.Equal(-0.5f, original.GetPositions()[0].Y);
    }

    [Fact]
    public void A_truncated_model_file_is_rejected()
    {
        byte[] whole = ModelFile.Write(Assets.Find<Model>("figure")!);
        for (int length = 0; length < whole.Length; length++)
        {
            Assert.True(
                Record.Exception(() => ModelFile.Read(whole[..length])) is InvalidDataException or EndOfStreamException
            );
        }
    }

    [Fact]
    public void Timed_material_effects_count_from_the_start_time_of_their_own_copy()
    {
        var shared = Material.FromXml("<material _Flash='0.8' _FlashSeconds='1' _DissolveSeconds='2'/>"u8.ToArray());
        var copy = shared.Copy();
        game.Step(1, 10);
        copy.SetFloat("_StartTime", Time.SinceSceneLoad);
        copy.SetFloat("_Unknown", 1);
        game.Step(1, 0.5f);
        Assert.Equal((0.4f, 0.25f), (copy.Flash, copy.Dissolved));
        Assert.Equal((0f, 1f), (shared.Flash, shared.Dissolved));
    }
}
