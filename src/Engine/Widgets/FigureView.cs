namespace Orvane.Engine;

/// <summary>
/// Shows a 3D figure as a widget: in front of veils and windows, and clipped and faded with them. Dragging turns it.
/// The figure stands on a stage of its own, far below the scene and in a light of its own, which comes and goes with
/// the widget.
/// </summary>
public sealed class FigureView : Widget, ITouchListener
{
    private const string StageLayer = "DefaultEX";
    private const float FieldOfView = 20;
    private const float StageDepth = 1000;
    private const float StageGap = 60;

    private SceneObject? stage;
    private SceneObject? stand;
    private Camera? camera;

    /// <summary>A template that is shown from the start.</summary>
    public SceneObject? Shows { get; set; }

    /// <summary>What is seen from the lower edge to the upper.</summary>
    public float Metres { get; set; } = 2.5f;

    /// <summary>The height above the figure's feet that lies in the middle.</summary>
    public float Level { get; set; } = 1.05f;

    /// <summary>Degrees away from facing the player.</summary>
    public float Turn { get; set; }

    /// <summary>The turntable. Whatever is put under it is shown.</summary>
    public SceneObject Stand => stand.OrNull() ?? BuildStage();

    /// <summary>It is in no list of cameras, so it draws for this widget alone.</summary>
    public Camera? Camera => camera.OrNull();

    /// <summary>
    /// Takes a living figure, or a copy of a template, in place of the one shown; none leaves the stage empty.
    /// </summary>
    public SceneObject? Show(SceneObject? figure)
    {
        foreach (var former in Stand.Children.Where(child => child != figure).ToList())
            former.DestroyNow();
        if (!figure.Exists())
            return null;
        figure = figure.Lifecycle == Lifecycle.Template ? figure.Clone(Stand) : figure;
        figure.SetParent(Stand);
        (figure.LocalPosition, figure.LocalRotation) = (Vector3.Zero, Quaternion.Identity);
        return figure;
    }

    public void OnDrag(Vector2 delta) => Turn -= delta.X;

    /// <summary>
    /// The drawing side calls this before it draws, so that parts put on in this very frame are seen.
    /// </summary>
    public void Aim()
    {
        Stand.SetLayerOfTree(StageLayer);
        Stand.LocalRotation = Rotations.FromEuler(new Vector3(0, 180 + Turn, 0));
        if (!camera.Exists())
            return;
        float distance = Metres / 2 / MathF.Tan(float.DegreesToRadians(FieldOfView) / 2);
        var way = Vector3.Normalize(new Vector3(0, -0.12f, 1));
        camera.Owner.SetLocal(Vector3.UnitY * Level - way * distance, Rotations.LookAlong(way), Vector3.One);
        (camera.Near, camera.Far, camera.Viewport) = (
            distance / 4,
            distance * 2,
            Rect.Between(Vector2.Zero, Size / Screen.Size)
        );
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

    private SceneObject BuildStage()
    {
        stage = new SceneObject("figure_stage");
        stage.Position = new Vector3(Client.State<Stages>().PlaceFor(stage) * StageGap, -StageDepth, 0);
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

    private sealed class Stages
    {
        private readonly List<SceneObject> places = [];

        // The first free one, because single precision makes a figure tremble far from the origin.
        public int PlaceFor(SceneObject stage)
        {
            int place = places.FindIndex(static taken => !taken.Exists());
            if (place >= 0)
                places[place] = stage;
            else
                places.Add(stage);
            return place >= 0 ? place : places.Count - 1;
        }
    }
}
