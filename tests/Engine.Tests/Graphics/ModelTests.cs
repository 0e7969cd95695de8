namespace Orvane.Engine.Tests;

/// <summary>
/// Tests models with a figure that has two bones, "root" and "arm". Its node "body" shows the mesh "red", and the mesh
/// "blue" is not used. The meshes follow the arm.
/// </summary>
public sealed class ModelTests : IDisposable
{
    /// <summary>In the only pose of the figure, the arm is at (3, 0, 0).</summary>
    private const float ArmXInPose = 3;

    private readonly TestClient game = new();

    public ModelTests() =>
        TestModels.Open(TestModels.Figure(TestModels.Slide("pose", seconds: 1, from: ArmXInPose, to: ArmXInPose)));

    public void Dispose() => game.Dispose();

    [Fact]
    public void An_object_that_a_layout_attaches_to_a_bone_moves_with_this_bone()
    {
        // The torch is one metre above the arm.
        var figure = game.CreateFromLayout(
            """
            <model src="figure" play="pose">
              <node name="arm"><object name="torch" position="0 1 0" /></node>
            </model>
            """
        );
        var torch = figure.FindDescendant("torch")!;
        Assert.Equal("arm", torch.Parent!.Name);

        // The animation "pose" moves the arm aside, and the torch with it.
        game.Step();

        Near.Equal(new Vector3(ArmXInPose, 1, 0), torch.Position);
    }

    [Fact]
    public void A_layout_can_replace_the_mesh_of_a_model()
    {
        // Without the attribute "mesh", the body of this model would be red.
        var figure = game.CreateFromLayout("""<model src="figure"><node name="body" mesh="figure:blue" /></model>""");

        var body = Assert.Single(figure.FindAll<Renderer>());
        Assert.Equal("blue", body.Mesh!.Name);
    }

    /// <summary>Otherwise, all monsters of the same kind would have the same pose.</summary>
    [Fact]
    public void Moving_a_bone_of_a_copied_figure_does_not_move_the_original()
    {
        var original = CreateFigure();
        var copy = original.Clone();

        // The mesh of the body follows the arm.
        copy.FindDescendant("arm")!.Position = new Vector3(0, 5, 0);

        Near.Equal(new Vector3(0, 5, 0), CentreOfBody(copy));
        Near.Equal(Vector3.Zero, CentreOfBody(original));
    }

    /// <summary>For example, a figure can wear armour that has more bones than the figure itself.</summary>
    [Fact]
    public void Parts_of_a_mesh_whose_bone_is_missing_follow_the_root_bone()
    {
        var figure = CreateFigure();
        var body = figure.Find<SkinnedMeshRenderer>()!;
        body.RootBone = new SceneObject("root") { Position = new Vector3(0, 5, 0) };

        // Remove the only bone that the mesh of the body follows.
        body.Bones = [null];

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
        game.CreateFromLayout(layout);
    }

    [Fact]
    public void A_copy_of_a_mesh_can_be_changed_without_the_original()
    {
        var original = Assets.Find<Mesh>("figure:red")!;
        Vector3[] oldPositions = [.. original.GetPositions()];
        var copy = original.Copy();

        // Lift all points of the copy by two metres.
        copy.SetPositions([.. oldPositions.Select(position => position + new Vector3(0, 2, 0))]);

        Assert.Equal(original.Bounds.Min.Y + 2, copy.Bounds.Min.Y);
        Assert.Equal(oldPositions, original.GetPositions());
    }

    /// <summary>The light on a surface depends on its normals: the directions in which it faces.</summary>
    [Fact]
    public void The_normals_of_a_mesh_can_be_calculated_again_after_its_shape_has_changed()
    {
        // This mesh is an upright square. Lay it flat on the ground.
        var square = Assets.Find<Mesh>("figure:red")!.Copy();
        square.SetPositions([.. square.GetPositions().Select(point => new Vector3(point.X, 0, point.Y))]);

        square.RecalculateNormals();

        var firstCorner = square.Chunks[0].Levels[0].Vertices[0];
        Assert.Equal(Vector3.UnitY, firstCorner.Normal);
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
    public void The_flash_of_a_material_fades_out_from_its_start_time_on()
    {
        // The flash has a strength of 0.8, and fades out within one second.
        var material = Material.FromXml("<material _Flash='0.8' _FlashSeconds='1'/>"u8.ToArray());

        // This is the time before the start, which must not count.
        game.Step(frames: 1, secondsPerFrame: 10);

        material.SetFloat("_StartTime", Time.SinceSceneLoad);
        game.Step(frames: 1, secondsPerFrame: 0.5f);

        // After half of the time, half of the strength is left.
        Assert.Equal(0.8f / 2, material.Flash);
    }

    [Fact]
    public void A_material_dissolves_from_its_start_time_on()
    {
        var material = Material.FromXml("<material _DissolveSeconds='2'/>"u8.ToArray());

        game.Step(frames: 1, secondsPerFrame: 10);

        material.SetFloat("_StartTime", Time.SinceSceneLoad);
        game.Step(frames: 1, secondsPerFrame: 0.5f);

        // Half a second is a quarter of the two seconds.
        Assert.Equal(1 / 4f, material.Dissolved);
    }

    /// <summary>Otherwise, a hit would make all enemies of the same kind flash.</summary>
    [Fact]
    public void A_copy_of_a_material_has_its_own_start_time()
    {
        // The flash fades out within one second, and the material dissolves within two.
        var original = Material.FromXml("<material _Flash='0.8' _FlashSeconds='1' _DissolveSeconds='2'/>"u8.ToArray());
        var copy = original.Copy();

        // The original started with the scene, and the copy starts ten seconds later.
        game.Step(frames: 1, secondsPerFrame: 10);
        copy.SetFloat("_StartTime", Time.SinceSceneLoad);

        // The copy has just begun, with its full flash.
        Assert.Equal(0.8f, copy.Flash);
        Assert.Equal(0, copy.Dissolved);
        // The original has finished.
        Assert.Equal(0, original.Flash);
        Assert.Equal(1, original.Dissolved);
    }

    /// <summary>The names of the values come from layouts. A wrong one must not interrupt a fight.</summary>
    [Fact]
    public void Setting_an_unknown_value_of_a_material_does_nothing()
    {
        var material = Material.FromXml("<material />"u8.ToArray());

        var error = Record.Exception(() => material.SetFloat("_Unknown", 1));

        Assert.Null(error);
    }

    private static Vector3 CentreOfBody(SceneObject figure) =>
        figure.Find<SkinnedMeshRenderer>()!.ToWorld(new Vertex(Vector3.Zero));

    /// <summary>Returns a figure with the animation graph of the game, like all monsters and heroes.</summary>
    private SceneObject CreateFigure() => game.CreateFromLayout("<model src='figure' graph='unit'/>");
}
