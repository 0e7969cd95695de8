namespace Orvane.Desktop;

/// <summary>
/// Textures on the graphics card for pictures that sprites show instead of a drawing, such as downloaded ones.
/// </summary>
internal sealed unsafe class PixelPictures(Gl gl) : GpuCache<Texture, uint>
{
    public uint TextureOf(Texture picture) => CopyOf(picture);

    protected override uint Upload(Texture picture)
    {
        var pixels = Array.ConvertAll(picture.Pixels, static pixel =>
            PixelFrame.PackColour(Colour.FromBytes(pixel.X, pixel.Y, pixel.Z), pixel.W / 255f)
        );
        fixed (uint* first = pixels)
            return gl.CreateTexture(first, picture.Width, picture.Height);
    }

    protected override void Free(uint texture) => gl.DeleteTexture(texture);
}
