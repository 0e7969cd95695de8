namespace Orvane.Game;

/// <summary>Flies the body on its object by keys, to look round a scene.</summary>
public class CameraController : Component
{
    /// <summary>Metres a second over the ground.</summary>
    public float moveSpeed;

    /// <summary>Metres a second along the line of sight.</summary>
    public float zoomSpeed;

    private RigidBody? rb;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        rb = Owner.Get<RigidBody>();
    }

    protected override void OnFixedFrame()
    {
        base.OnFixedFrame();
        var iZoom =
            Input.Axis("Fire1") != 0 ? 1
            : Input.Axis("Fire2") != 0 ? -1
            : 0;
        rb.OrNull()?.Velocity =
            iZoom != 0
                ? Owner.Forward * (iZoom * zoomSpeed)
                : new Vector3(Input.Axis("Horizontal"), 0, Input.Axis("Vertical")) * moveSpeed;
    }
}

/// <summary>Sets up the camera on its object for judging effects.</summary>
public class FxTest : Component
{
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Owner.Get<Camera>().OrNull()?.KeepsDepth = true;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        Time.TargetFrameRate = KQ_StartUI.m_iTargetFrameRate;
    }
}

/// <summary>Keeps distortion out of the picture of the camera on its object.</summary>
public class Test : Component
{
    private const string NoDistortion = "DISTORT_OFF";

    protected override void OnBeforeRender()
    {
        base.OnBeforeRender();
        ShaderKeywords.Set(NoDistortion, true);
    }

    protected override void OnAfterRender()
    {
        base.OnAfterRender();
        ShaderKeywords.Set(NoDistortion, false);
    }
}

/// <summary>Hides and shows a background with each touch on its object.</summary>
public class VisibleBG : Component
{
    /// <summary>Whether the background counts as shown.</summary>
    public bool myCheck = true;

    public SceneObject? BG;

    protected override void OnTouched()
    {
        base.OnTouched();
        myCheck = !myCheck;
        BG.OrNull()?.SetActive(myCheck);
    }
}

#pragma warning disable CS8981 // Scenes know the script by this name.

/// <summary>Starts the install tracking under a trial identity.</summary>
public class launch : Component
{
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Device.Current.InstallTracker.Start(1, "sample");
    }
}
