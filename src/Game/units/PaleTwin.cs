namespace Orvane.Game;

/// <summary>
/// Makes every second one of a kind paler, since boulders that close in on one another would become one rock.
/// </summary>
public sealed class PaleTwin : RegisteredComponent<PaleTwin>
{
    private bool bPale;

    private KQ_UnitBase? Unit => Owner.FindAbove<KQ_UnitBase>().OrNull();

    /// <summary>Who stands alone, as a chief does, keeps his colours.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        var iMoreDark = 0;
        foreach (var vTwin in ComponentRegistry<PaleTwin>.Shown)
        {
            if (vTwin != this && vTwin.Unit?.a_vUnitBaseDB?.a_iID == Unit?.a_vUnitBaseDB?.a_iID)
                iMoreDark += vTwin.bPale ? -1 : 1;
        }

        if (
            iMoreDark <= 0
            || Unit?.m_vElementColours is not [var vLight, ..]
            || Owner.Get<Renderer>().OrNull() is not { } vView
        )
        {
            return;
        }

        var vPale = Colour.Lerp(vLight, Colour.White, 0.55f);
        (vView.Dye, bPale) = (new(vPale, vPale), true);
    }
}
