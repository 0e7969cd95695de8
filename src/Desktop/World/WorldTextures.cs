using Silk.NET.OpenGL;
using Texture = Orvane.Engine.Texture;

namespace Orvane.Desktop;

/// <summary>The textures of materials on the graphics card, and the built-in ones.</summary>
internal sealed unsafe class WorldTextures(Gl gl) : GpuCache<Texture, uint>
{
    // Painted on other threads from the start, so that the first scene need not wait for them.
    private readonly Task<Texture> noise = Task.Run(BuiltInPictures.Noise);
    private readonly Task<(Texture Sheet, ParticleOutlines Outlines)> particles = Task.Run(() =>
    {
        var sheet = BuiltInPictures.ParticleSheet();
        return (sheet, new ParticleOutlines(sheet, BuiltInPictures.Columns));
    });

    public Texture Noise => noise.Result;

    public Texture ParticleSheet => particles.Result.Sheet;

    public ParticleOutlines ParticleOutlines => particles.Result.Outlines;

    public void Bind(int slot, Texture texture) => gl.BindTexture(slot, CopyOf(texture));

    protected override uint Upload(Texture texture)
    {
        // PERF: choosing among the smaller forms costs a software renderer a sixth of a frame, and these two are soft
        // enough without.
        bool fullSizeOnly = gl.IsSoftware && (texture == Noise || texture == ParticleSheet);
        var shrinking = fullSizeOnly ? TextureMinFilter.Linear : TextureMinFilter.LinearMipmapNearest;
        var wrap = texture == ParticleSheet ? TextureWrapMode.ClampToEdge : TextureWrapMode.Repeat;
        fixed (Bytes4* pixels = texture.Pixels)
        {
            uint id = gl.CreateTexture(pixels, texture.Width, texture.Height, InternalFormat.Rgba8, shrinking, wrap);
            gl.GenerateMipmap(TextureTarget.Texture2D);
            return id;
        }
    }

    protected override void Free(uint id) => gl.DeleteTexture(id);
}
