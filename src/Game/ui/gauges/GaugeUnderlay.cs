namespace Orvane.Game;

/// <summary>Lets the next lower bar of a gauge show where the current one is already empty.</summary>
public sealed class GaugeUnderlay : Component
{
    /// <summary>The gauge with several bars.</summary>
    [Needed]
    public KQ_GaugeCtrl Gauge = null!;

    /// <summary>Lies behind the bars and takes the look of one.</summary>
    [Needed]
    public Sprite Underlay = null!;

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        var vBelow = Gauge.m_vGaugeUI.At(Gauge.a_iStep - 1).OrNull();
        Underlay.SpriteName = vBelow?.SpriteName;
        Underlay.Colour = vBelow?.Colour ?? Colour.White;
    }
}
