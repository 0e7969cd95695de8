namespace Orvane.Engine;

/// <summary>
/// Scales the sprite on its object so that it covers the whole window, whatever the window's shape. The proportions of
/// the picture stay, so parts of it may be outside the window.
/// </summary>
public sealed class ScreenCover : Component, ILayoutListener
{
    void ILayoutListener.Arrange()
    {
        var sprite = Owner.Get<Sprite>().OrNull();
        var drawing = sprite?.Drawing.OrNull();
        if (sprite == null || drawing == null)
            return;

        var scale = Screen.Size / drawing.Size;
        sprite.Size = drawing.Size * MathF.Max(scale.X, scale.Y);
    }
}
