namespace Orvane.Engine;

/// <summary>
/// Keeps the picture on its object just large enough to cover a window of any shape, without distorting it.
/// </summary>
public sealed class ScreenCover : Component, ILayoutListener
{
    void ILayoutListener.Arrange()
    {
        if (Owner.Get<Sprite>().OrNull() is not { } sprite || sprite.Drawing.OrNull() is not { } picture)
            return;
        var needed = Screen.Size / picture.Size;
        sprite.Size = picture.Size * MathF.Max(needed.X, needed.Y);
    }
}
