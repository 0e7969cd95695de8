using Silk.NET.OpenGL;
using Texture = Orvane.Engine.Texture;

namespace Orvane.Desktop;

/// <summary>Textures of the 3D scene on the graphics card: those of materials, and the built-in ones.</summary>
internal sealed unsafe class WorldTextures(Gl gl) : GpuCache<Texture, uint>
{
    // Other threads begin to paint these pictures at once, so that the first scene need not wait for them.
    private readonly Task<Texture> noise = Task.Run(BuiltInPictures.Noise);
    private readonly Task<(Texture Sheet, ParticleOutlines Outlines)> particles = Task.Run(() =>
    {
        var sheet = BuiltInPictures.ParticleSheet();
        return (sheet, new ParticleOutlines(sheet, BuiltInPictures.Columns));
    });

    public Texture Noise => noise.Result;

    /// <summary>The shapes of all particles.</summary>
    public Texture ParticleSheet => particles.Result.Sheet;

    public ParticleOutlines ParticleOutlines => particles.Result.Outlines;

    /// <summary>Lets shaders read a texture. Uploads it first if necessary.</summary>
    public void Bind(int slot, Texture texture) => gl.BindTexture(slot, CopyOf(texture));

    /// <summary>Copies a texture to the graphics card, with smaller versions for distant objects.</summary>
    protected override uint Upload(Texture texture)
    {
        // PERF: Usually, smaller versions of a texture are used for distant things. Choosing between them costs a
        // software renderer a sixth of the frame. The built-in textures are soft enough without smaller versions.
        bool isBuiltIn = texture == Noise || texture == ParticleSheet;
        var shrinking = gl.IsSoftware && isBuiltIn ? TextureMinFilter.Linear : TextureMinFilter.LinearMipmapNearest;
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
