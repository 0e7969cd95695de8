namespace Orvane.Engine;

/// <summary>Tells when a popup has come up over all that was there. Every veil has one.</summary>
internal sealed class Arrival : Component
{
    public float Since { get; private set; }

    /// <summary>Where the focus frame is while this is in front.</summary>
    public FramedControl? Framed
    {
        get;
        set => (field, Pressed) = (value, value == null ? null : Pressed);
    }

    /// <summary>What the player has last pressed by it.</summary>
    public FramedControl? Pressed { get; set; }

    protected override void OnShown()
    {
        base.OnShown();
        Since = Time.Watched;
    }
}
