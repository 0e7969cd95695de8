using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>
/// What a mesh needs of its shaders. Each combination is a program of its own, so that no pixel pays for what it lacks.
/// </summary>
[Flags]
internal enum MeshFeatures
{
    None = 0,
    Skinned = 1,
    FourBones = 2,
    Textured = 4,
    Grainy = 8,
    Dissolve = 16,
    Unlit = 32,
    Depth = 64,
    Grey = 128,

    /// <summary>It stands before the camera's subject, which shows through.</summary>
    Parted = 256,

    /// <summary>Only what of it hides the subject, to be laid over that thinly.</summary>
    Veil = 512,

    /// <summary>An odd number of negative scales turns the triangles inside out; the program is the same.</summary>
    Mirrored = 1024,
}

/// <summary>The programs of one quality level, each compiled when it is first needed.</summary>
internal sealed class WorldPrograms(Gl gl, QualityProfile quality) : IDisposable
{
    private readonly ShaderProgram?[] forMeshes = new ShaderProgram?[(int)MeshFeatures.Mirrored];
    private readonly List<ShaderProgram> compiled = [];
    private readonly uint noCorners = gl.GenVertexArray();

    public ShaderProgram Sky => field ??= Compile("screen.vert", "sky.frag");

    public ShaderProgram Effect => field ??= Compile("effect.vert", "effect.frag");

    public ShaderProgram Gather => field ??= Compile("screen.vert", "post.frag", "GATHER");

    public ShaderProgram Blur => field ??= Compile("screen.vert", "post.frag", "BLUR");

    public ShaderProgram Finish => field ??= Compile("screen.vert", "post.frag");

    /// <summary>The same for a picture of the window's size.</summary>
    public ShaderProgram FinishExact => field ??= Compile("screen.vert", "post.frag", "EXACT");

    public ShaderProgram For(MeshFeatures features) =>
        forMeshes[(int)(features & ~MeshFeatures.Mirrored)] ??= CompileMesh(features);

    /// <summary>Runs the program in use over every pixel of the viewport.</summary>
    public void CoverViewport()
    {
        gl.Disable(EnableCap.CullFace);
        gl.BindVertexArray(noCorners);
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
    }

    public void Dispose()
    {
        compiled.ForEach(program => program.Dispose());
        gl.DeleteVertexArray(noCorners);
    }

    private ShaderProgram CompileMesh(MeshFeatures features) =>
        Compile(
            "mesh.vert",
            "mesh.frag",
            features.ToString().Replace("FourBones", "FOUR_BONES").ToUpperInvariant().Split(", ")
        );

    private ShaderProgram Compile(string vertexFile, string fragmentFile, params string[] switches)
    {
        var defines = quality.Defines + string.Concat(switches.Select(name => $"#define {name}\n"));
        compiled.Add(new ShaderProgram(gl, vertexFile, fragmentFile, defines));
        return compiled[^1];
    }
}
