namespace Orvane.Engine.Tests;

/// <summary>
/// Tests models with a figure that has two bones, "root" and "arm". Its node "body" shows the mesh "red", and the mesh
/// "blue" is not used. The meshes follow the arm.
/// </summary>
public sealed class ModelTests : IDisposable
{
    /// <summary>In the only pose of the figure, the arm is at (3, 0, 0).</summary>
    private const float ArmInPose = 3;

    private readonly TestClient game = new();

    public ModelTests() =>
        TestModels.Open(TestModels.Figure(TestModels.Slide("pose", seconds: 1, from: ArmInPose, to: ArmInPose)));

    public void Dispose() => game.Dispose();

    [Fact]
    public void An_object_that_a_layout_puts_into_a_bone_moves_with_this_bone()
    {
        var figure = game.Make(
            """
            <model src="figure" play="pose">
              <node name="arm"><object name="torch" position="0 1 0" /></node>
            </model>
            """
        );
        game.Step();

        var torch = figure.FindDescendant("torch")!;
        Assert.Equal("made/root/arm/torch", torch.Path);
        // In this pose, the arm is 3 metres beside the root. The torch is one metre above the arm.
        Near.Equal(new Vector3(ArmInPose, 1, 0), torch.Position);
    }

    [Fact]
    public void A_layout_can_replace_the_mesh_of_a_model()
    {
        // Without the attribute "mesh", the body of this model would be red.
        var figure = game.Make("""<model src="figure"><node name="body" mesh="figure:blue" /></model>""");

        var body = Assert.Single(figure.FindAll<Renderer>());
        Assert.Equal("blue", body.Mesh!.Name);
    }

    [Fact]
    public void Every_copy_of_a_model_follows_its_own_bones()
    {
        var original = game.Make("<model src='figure' graph='unit'/>");
        var copy = original.Clone();

        // The body of a figure follows its arm.
        copy.FindDescendant("arm")!.Position = new Vector3(0, 5, 0);

        Near.Equal(Vector3.Zero, CentreOfBody(original));
        Near.Equal(new Vector3(0, 5, 0), CentreOfBody(copy));
    }

    [Fact]
    public void A_mesh_without_its_bone_follows_the_root_bone()
    {
        var figure = game.Make("<model src='figure' graph='unit'/>");
        var body = figure.Find<SkinnedMeshRenderer>()!;

        // The only bone of the mesh is missing.
        body.Bones = [null];
        body.RootBone = new SceneObject("root") { Position = new Vector3(0, 5, 0) };

        Near.Equal(new Vector3(0, 5, 0), CentreOfBody(figure));
    }

    [Theory]
    // The figure has no leg, cannot dance, and has no green mesh.
    [InlineData("<model src='figure'><node name='leg'/></model>", "no node \"leg\"")]
    [InlineData("<model src='figure' play='dance'/>", "no clip \"dance\"")]
    [InlineData("<model src='figure'><node name='body' mesh='figure:green'/></model>", "no such Mesh")]
    public void Wrong_names_in_a_model_layout_are_reported(string layout, string expectedError)
    {
        game.ExpectError(expectedError);
        game.Make(layout);
    }

    [Fact]
    public void A_copy_of_a_mesh_can_be_changed_without_the_original()
    {
        var original = Assets.Find<Mesh>("figure:red")!;
        Vector3[] oldPositions = [.. original.GetPositions()];

        // The mesh is an upright square. Lay its copy flat, two metres above the ground.
        var copy = original.Copy();
        copy.SetPositions([.. oldPositions.Select(position => new Vector3(position.X, 2, position.Y))]);
        copy.RecalculateNormals();

        // The copy faces up now, and the original is still the same.
        Assert.Equal(2, copy.Bounds.Min.Y);
        Assert.Equal(Vector3.UnitY, copy.Chunks[0].Levels[0].Vertices[0].Normal);
        Assert.Equal(oldPositions, original.GetPositions());
    }

    [Fact]
    public void A_model_file_that_ends_too_early_is_rejected()
    {
        byte[] completeFile = ModelFile.Write(Assets.Find<Model>("figure")!);

        // Try every length that is too short.
        for (int length = 0; length < completeFile.Length; length++)
        {
            var error = Record.Exception(() => ModelFile.Read(completeFile[..length]));
            Assert.True(error is InvalidDataException or EndOfStreamException, $"{length} bytes: {error}");
        }
    }

    [Fact]
    public void Flashing_and_dissolving_count_from_the_start_time_of_the_material()
    {
        var material = Material.FromXml("<material _Flash='0.8' _FlashSeconds='1' _DissolveSeconds='2'/>"u8.ToArray());
        game.Step(frames: 1, seconds: 10);

        material.SetFloat("_StartTime", Time.SinceSceneLoad);
        game.Step(frames: 1, seconds: 0.5f);

        // The flash fades from 0.8 to 0 within one second, and the material dissolves within two.
        Assert.Equal(0.4f, material.Flash);
        Assert.Equal(0.25f, material.Dissolved);
    }

    [Fact]
    public void A_copy_of_a_material_has_its_own_start_time()
    {
        var material = Material.FromXml("<material _Flash='0.8' _FlashSeconds='1' _DissolveSeconds='2'/>"u8.ToArray());
        var copy = material.Copy();
        game.Step(frames: 1, seconds: 10);

        copy.SetFloat("_StartTime", Time.SinceSceneLoad);

        Assert.Equal(0.8f, copy.Flash);
        Assert.Equal(0, copy.Dissolved);
        // The original has started ten seconds ago, so it has finished both.
        Assert.Equal(0, material.Flash);
        Assert.Equal(1, material.Dissolved);
    }

    [Fact]
    public void A_material_ignores_values_that_it_does_not_know()
    {
        var material = Material.FromXml("<material />"u8.ToArray());

        // There is no exception.
        Assert.Null(Record.Exception(() => material.SetFloat("_Unknown", 1)));
    }

    private static Vector3 CentreOfBody(SceneObject figure) =>
        figure.Find<SkinnedMeshRenderer>()!.ToWorld(new Vertex(Vector3.Zero));
}
