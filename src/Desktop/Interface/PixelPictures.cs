namespace Orvane.Desktop;

/// <summary>The pictures made of pixels that sprites show, on the graphics card.</summary>
internal sealed unsafe class PixelPictures(Gl gl) : GpuCache<Texture, uint>
{
    public uint TextureOf(Texture picture) => CopyOf(picture);

    protected override uint Upload(Texture picture)
    {
        var pixels = Array.ConvertAll(picture.Pixels, static pixel =>
            PixelFrame.Pack(Colour.FromBytes(pixel.X, pixel.Y, pixel.Z), pixel.W / 255f)
        );
        fixed (uint* first = pixels)
            return gl.CreateTexture(first, picture.Width, picture.Height);
    }

    protected override void Free(uint texture) => gl.DeleteTexture(texture);
}
