namespace Orvane.Game;

/// <summary>
/// Makes every second monster of a kind paler. Otherwise a group of golems that stand close together would look like
/// one rock.
/// </summary>
public sealed class PaleTwin : RegisteredComponent<PaleTwin>
{
    private bool isPale;

    private KQ_UnitBase? Unit => Owner.FindAbove<KQ_UnitBase>().OrNull();

    /// <summary>
    /// Makes this monster pale if there are more dark ones than pale ones of its kind, so that players can tell two of
    /// them apart.
    /// </summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        var iMoreDark = 0;
        foreach (var vOther in ComponentRegistry<PaleTwin>.Shown)
        {
            var isSameKind = vOther.Unit?.a_vUnitBaseDB?.a_iID == Unit?.a_vUnitBaseDB?.a_iID;
            if (vOther != this && isSameKind)
                iMoreDark += vOther.isPale ? -1 : 1;
        }

        if (iMoreDark <= 0)
            return;

        if (
            Unit?.m_vElementColours is not { Length: > 0 } vColours
            || Owner.Get<Renderer>().OrNull() is not { } vRenderer
        )
        {
            return;
        }

        var vPaleColour = Colour.Lerp(vColours[0], Colour.White, 0.55f);
        vRenderer.Dye = new(vPaleColour, vPaleColour);
        isPale = true;
    }
}
