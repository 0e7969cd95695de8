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
        if (!AreMostTwinsDark())
            return;

        if (Unit?.m_vElementColours is not { Length: > 0 } vColours)
            return;

        if (Owner.Get<Renderer>().OrNull() is not { } vRenderer)
            return;

        const float fShareOfWhite = 0.55f;
        var vPaleColour = Colour.Lerp(vColours[0], Colour.White, fShareOfWhite);
        vRenderer.Dye = new(vPaleColour, vPaleColour);
        isPale = true;
    }

    private bool AreMostTwinsDark()
    {
        var iMoreDark = 0;
        foreach (var vOther in ComponentRegistry<PaleTwin>.Shown)
        {
            var isSameKind = vOther.Unit?.a_vUnitBaseDB?.a_iID == Unit?.a_vUnitBaseDB?.a_iID;
            if (vOther != this && isSameKind)
                iMoreDark += vOther.isPale ? -1 : 1;
        }

        return iMoreDark > 0;
    }
}
