namespace Orvane.Game;

/// <summary>Lets the next lower bar of a gauge show where the current one is already empty.</summary>
public sealed class GaugeUnderlay : Component
{
    /// <summary>The gauge with several bars.</summary>
    [Needed] public KQ_GaugeCtrl Gauge = null!;

    /// <summary>Lies behind the bars and takes the look of one.</summary>
    [Needed] public Sprite Underlay = null!;

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        var below = Gauge.m_vGaugeUI.At(Gauge.a_iStep - 1).OrNone();
        Underlay.SpriteName = below?.SpriteName;
        Underlay.Colour = below?.Colour ?? Colour.White;
    }
}
