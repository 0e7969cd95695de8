namespace Orvane.Game;

/// <summary>Shows the time for a frame, and the number of frames per second, in the lower left corner.</summary>
public class ShowFps1 : Component
{
    private static readonly Vector2 Offset = new(5, 55);

    /// <summary>Seconds until the numbers are updated.</summary>
    public float updateInterval = 1;

    private Label? gui;

    /// <summary>When the numbers were last updated.</summary>
    private double lastInterval;

    /// <summary>Number of frames since then.</summary>
    private int frames;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        lastInterval = Time.UnscaledNow;
        frames = 0;
    }

    /// <summary>Counts the frames, and updates the numbers when the interval is over.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        frames++;
        if (Time.UnscaledNow <= lastInterval + updateInterval)
            return;

        var dRate = frames / (Time.UnscaledNow - lastInterval);
        gui = gui.OrNull() ?? CreateLabel();
        gui.Owner.LocalPosition = new Vector3(Offset - Screen.Size / 2, 0);
        gui.Text = $"{1000 / Math.Max(dRate, 0.00001):f1}ms {dRate:f2}FPS";
        frames = 0;
        lastInterval = Time.UnscaledNow;
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        (gui.OrNull()?.Owner.Parent).OrNull()?.DestroyNow();
    }

    /// <summary>Creates a label that is shown above all screens.</summary>
    private static Label CreateLabel()
    {
        // A new root is drawn above all that exist already.
        var vDisplay = new SceneObject("FPS Display");
        vDisplay.Add<UiRoot>();
        return new SceneObject("text", vDisplay).Add(
            new Label
            {
                Pivot = Vector2.UnitY,
                Align = Vector2.UnitY,
                Outline = 1.5f,
            }
        );
    }
}
