namespace Orvane.Game;

/// <summary>Shows the frame time and rate in the lower left corner.</summary>
public class ShowFps1 : Component
{
    private static readonly Vector2 Offset = new(5, 55);

    /// <summary>Seconds between two refreshes.</summary>
    public float updateInterval = 1;

    private Label? gui;
    private double lastInterval;
    private int frames;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        lastInterval = Time.Running;
        frames = 0;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        frames++;
        if (Time.Running <= lastInterval + updateInterval)
            return;

        var dRate = frames / (Time.Running - lastInterval);
        gui = gui.OrNone() ?? MakeDisplay();
        gui.Owner.LocalPosition = new Vector3(Offset - Screen.Size / 2, 0);
        gui.Text = $"{1000 / Math.Max(dRate, 0.00001):f1}ms {dRate:f2}FPS";
        frames = 0;
        lastInterval = Time.Running;
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        (gui.OrNone()?.Owner.Parent).OrNone()?.DestroyNow();
    }

    private static Label MakeDisplay()
    {
        var vDisplay = new SceneObject("FPS Display");
        vDisplay.Add<UiRoot>();
        return new SceneObject("text", vDisplay).Add(new Label { Pivot = Vector2.UnitY, Align = Vector2.UnitY, Outline = 1.5f });
    }
}
