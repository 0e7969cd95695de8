namespace Orvane.Game;

/// <summary>
/// For gauges with several bars, such as a boss's health: shows the next bar behind the current one, where that is
/// already empty.
/// </summary>
public sealed class GaugeUnderlay : Component
{
    /// <summary>The gauge with several bars.</summary>
    [Needed]
    public KQ_GaugeCtrl Gauge = null!;

    /// <summary>The sprite behind the bars. It gets the colour of the next bar.</summary>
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
