using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>The textures of materials on the graphics card, and the built-in ones.</summary>
internal sealed unsafe class WorldTextures(Gl gl) : ResidentSet<Texture, uint>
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

    public static void Bind(int slot, uint texture)
    {
        Rlgl.ActiveTextureSlot(slot);
        Rlgl.EnableTexture(texture);
        Rlgl.ActiveTextureSlot(0);
    }

    /// <summary>Leaves the texture bound.</summary>
    public static void SetSampling(Gl gl, uint texture, int shrinking, int wrap)
    {
        Rlgl.EnableTexture(texture);
        gl.TextureParameter(Gl.Texture2D, Gl.MinFilter, shrinking);
        gl.TextureParameter(Gl.Texture2D, Gl.MagFilter, Gl.Linear);
        gl.TextureParameter(Gl.Texture2D, Gl.WrapS, wrap);
        gl.TextureParameter(Gl.Texture2D, Gl.WrapT, wrap);
    }

    public void Bind(int slot, Texture texture) => Bind(slot, CopyOf(texture));

    protected override uint Upload(Texture texture)
    {
        uint id;
        int levels;
        fixed (Bytes4* pixels = texture.Pixels)
            id = Rlgl.LoadTexture(pixels, texture.Width, texture.Height, PixelFormat.UncompressedR8G8B8A8, 1);
        Rlgl.GenTextureMipmaps(id, texture.Width, texture.Height, PixelFormat.UncompressedR8G8B8A8, &levels);

        // PERF: choosing among the smaller forms costs a software renderer a sixth of a frame, and these two are soft enough without.
        bool fullSizeOnly = gl.IsSoftware && (texture == Noise || texture == ParticleSheet);
        SetSampling(gl, id, fullSizeOnly ? Gl.Linear : Gl.LinearNearestMipmap, texture == ParticleSheet ? Gl.ClampToEdge : Gl.Repeat);
        return id;
    }

    protected override void Free(uint id) => Rlgl.UnloadTexture(id);
}
