namespace Orvane.Engine;

internal sealed class ObjectShorthand : Shorthand
{
    public override void Build(LayoutElement element)
    {
        // PENDING(ui): at, size, sprite and the like make a widget of it
    }
}
