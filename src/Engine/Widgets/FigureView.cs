namespace Orvane.Engine;

/// <summary>
/// Shows a 3D figure as a widget, so that it can be in front of windows, and is clipped and faded with them. The player
/// can turn the figure by dragging. The figure itself is in the 3D scene, far below the ground, where it has its own
/// camera and light.
/// </summary>
public sealed class FigureView : Widget, ITouchListener
{
    private const string StageLayer = "DefaultEX";

    // In degrees.
    private const float FieldOfView = 20;

    // How far the figures are below the scene, and how far from each other, in metres.
    private const float StageDepth = 1000;
    private const float StageGap = 60;

    private SceneObject? stage;
    private SceneObject? stand;
    private Camera? camera;

    /// <summary>The template of the figure that is shown first. Null if code chooses the figure.</summary>
    public SceneObject? Shows { get; set; }

    /// <summary>The height of the visible part of the scene, in metres.</summary>
    public float Metres { get; set; } = 2.5f;

    /// <summary>The height above the ground that is in the middle of the widget, in metres.</summary>
    public float Level { get; set; } = 1.05f;

    /// <summary>The angle by which the figure is turned, in degrees. At 0 it looks at the player.</summary>
    public float Turn { get; set; }

    /// <summary>The object that turns. All of its children are visible in this widget.</summary>
    public SceneObject Stand => stand.OrNull() ?? BuildStage();

    /// <summary>
    /// The camera of this widget. It is disabled, so that it is not used for the scene. Null before a figure is shown.
    /// </summary>
    public Camera? Camera => camera.OrNull();

    /// <summary>Replaces the figure, and returns the new one.</summary>
    /// <param name="figure">A figure, or a template that is copied. Null to show nothing.</param>
    public SceneObject? Show(SceneObject? figure)
    {
        foreach (var previous in Stand.Children.Where(child => child != figure).ToList())
            previous.DestroyNow();

        if (!figure.Exists())
            return null;

        if (figure.Lifecycle == Lifecycle.Template)
            figure = figure.Clone(Stand);

        figure.SetParent(Stand);
        figure.LocalPosition = Vector3.Zero;
        figure.LocalRotation = Quaternion.Identity;
        return figure;
    }

    public void OnDrag(Vector2 delta) => Turn -= delta.X;

    /// <summary>
    /// Turns the figure and places the camera. The window calls this just before it draws the figure, so that gear that
    /// was put on in this frame is visible, too.
    /// </summary>
    public void Aim()
    {
        Stand.SetLayerOfTree(StageLayer);
        Stand.LocalRotation = Rotations.FromEuler(new Vector3(0, 180 + Turn, 0));
        if (!camera.Exists())
            return;

        // Looks a little downwards, from the distance at which the camera sees the wanted height.
        float distance = Metres / 2 / MathF.Tan(float.DegreesToRadians(FieldOfView) / 2);
        var direction = Vector3.Normalize(new Vector3(0, -0.12f, 1));
        var position = Vector3.UnitY * Level - direction * distance;
        camera.Owner.SetLocal(position, Rotations.LookAlong(direction), Vector3.One);
        camera.Near = distance / 4;
        camera.Far = distance * 2;
        camera.Viewport = Rect.Between(Vector2.Zero, Size / Screen.Size);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        if (Shows.Exists() && Stand.Children.Count == 0)
            Show(Shows);
    }

    protected override void OnShown()
    {
        base.OnShown();
        stage.OrNull()?.SetActive(true);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        stage.OrNull()?.SetActive(false);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        stage.OrNull()?.Destroy();
    }

    /// <summary>Creates the camera and the stand of this widget, and returns the stand.</summary>
    private SceneObject BuildStage()
    {
        stage = new SceneObject("figure_stage");
        stage.Position = new Vector3(Client.State<StagePlaces>().Reserve(stage) * StageGap, -StageDepth, 0);
        camera = new SceneObject("camera", stage).Add(
            new Camera
            {
                Enabled = false,
                FieldOfView = FieldOfView,
                Layers = [StageLayer],
            }
        );
        stand = new SceneObject("stand", stage);
        stage.SetActive(Enabled && Owner.ActiveInTree);
        return stand;
    }

    /// <summary>Gives each figure a place of its own, so that no other figure is visible beside it.</summary>
    private sealed class StagePlaces
    {
        private readonly List<SceneObject> stages = [];

        /// <summary>
        /// Returns the number of the first free place. The places must stay near the origin of the scene, because
        /// positions far away are less exact, and the figures would tremble.
        /// </summary>
        public int Reserve(SceneObject stage)
        {
            int freePlace = stages.FindIndex(static earlierStage => !earlierStage.Exists());
            if (freePlace >= 0)
            {
                stages[freePlace] = stage;
                return freePlace;
            }

            stages.Add(stage);
            return stages.Count - 1;
        }
    }
}
