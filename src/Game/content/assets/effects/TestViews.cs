namespace Orvane.Game;

/// <summary>Moves its object with the keyboard, for example a camera, to look at a scene.</summary>
public class CameraController : Component
{
    /// <summary>Speed over the ground in metres per second.</summary>
    public float moveSpeed;

    /// <summary>Speed forwards and backwards in metres per second.</summary>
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
        rb.OrNull()?.Velocity = GetVelocity();
    }

    private Vector3 GetVelocity()
    {
        if (Input.Axis("Fire1") != 0)
            return Owner.Forward * zoomSpeed;
        if (Input.Axis("Fire2") != 0)
            return Owner.Forward * -zoomSpeed;

        return new Vector3(Input.Axis("Horizontal"), 0, Input.Axis("Vertical")) * moveSpeed;
    }
}

/// <summary>Prepares the camera of its object for tests of effects.</summary>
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

/// <summary>Turns distortion effects off in the picture of its camera.</summary>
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

/// <summary>Hides or shows a background when the player touches its object.</summary>
public class VisibleBG : Component
{
    /// <summary>True while the background is visible.</summary>
    public bool myCheck = true;

    public SceneObject? BG;

    protected override void OnTouched()
    {
        base.OnTouched();
        myCheck = !myCheck;
        BG.OrNull()?.SetActive(myCheck);
    }
}

#pragma warning disable CS8981 // Scenes refer to the class by this name, so it stays in lower case.

/// <summary>Starts the service that counts installations, with a test identity.</summary>
public class launch : Component
{
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Device.Current.InstallTracker.Start(1, "sample");
    }
}
