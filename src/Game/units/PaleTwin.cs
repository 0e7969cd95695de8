namespace Orvane.Game;

/// <summary>Makes every second one of a kind paler, since boulders that close in on one another would become one rock.</summary>
public sealed class PaleTwin : Component
{
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        if (Client.State<Pack>().iCount++ % 2 == 0 || Owner.Get<View>().OrNone() is not { } vView
            || Owner.FindAbove<KQ_UnitBase>().OrNone()?.m_vElementColours is not [var vLight, ..])
            return;

        var vPale = Colour.Lerp(vLight, Colour.White, 0.55f);
        vView.Dye = new(vPale, vPale);
    }

    private sealed class Pack
    {
        public int iCount;
    }
}
