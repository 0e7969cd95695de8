using System.Text.RegularExpressions;
using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>
/// What the shaders must do for a mesh. Each combination has a program of its own, so that a simple mesh does not take
/// longer because of features that it does not use. In the shaders, HidesSubject is the macro HIDES_SUBJECT, and so on.
/// </summary>
[Flags]
internal enum MeshFeatures
{
    None = 0,

    /// <summary>The mesh moves with several bones.</summary>
    Skinned = 1,

    /// <summary>Up to four bones move each corner. Without this, there are at most two.</summary>
    FourBones = 2,

    Textured = 4,

    /// <summary>The surface has a fine noise.</summary>
    Grainy = 8,

    /// <summary>The mesh is partly dissolved, for example after the death of a monster.</summary>
    Dissolve = 16,

    Unlit = 32,

    /// <summary>Only depths are drawn, for the shadow map.</summary>
    Depth = 64,

    Grey = 128,

    /// <summary>The mesh is in front of the camera's subject, which must stay visible through it.</summary>
    HidesSubject = 256,

    /// <summary>Only the part of a figure in front of the subject is drawn, and mostly transparent.</summary>
    Veil = 512,

    /// <summary>
    /// The mesh is mirrored, which swaps the front and the back of its triangles. This needs no program of its own.
    /// </summary>
    Mirrored = 1024,
}

/// <summary>The shader programs for one quality. Each is compiled when it is first needed.</summary>
internal sealed partial class WorldPrograms(Gl gl, QualityProfile quality) : IDisposable
{
    private readonly ShaderProgram?[] meshPrograms = new ShaderProgram?[(int)MeshFeatures.Mirrored];
    private readonly List<ShaderProgram> allPrograms = [];
    private readonly uint emptyVertexArray = gl.GenVertexArray();

    public ShaderProgram Sky => field ??= Compile("screen.vert", "sky.frag");

    /// <summary>Draws particles and other effects.</summary>
    public ShaderProgram Effect => field ??= Compile("effect.vert", "effect.frag");

    /// <summary>Copies the glowing pixels of a picture.</summary>
    public ShaderProgram Gather => field ??= Compile("screen.vert", "post.frag", "GATHER");

    public ShaderProgram Blur => field ??= Compile("screen.vert", "post.frag", "BLUR");

    /// <summary>Draws the finished picture with its bloom into a window of another size.</summary>
    public ShaderProgram Finish => field ??= Compile("screen.vert", "post.frag");

    /// <summary>Draws the finished picture with its bloom into a window of the same size.</summary>
    public ShaderProgram FinishExact => field ??= Compile("screen.vert", "post.frag", "EXACT");

    public ShaderProgram For(MeshFeatures features)
    {
        ref var program = ref meshPrograms[(int)(features & ~MeshFeatures.Mirrored)];
        program ??= CompileForMesh(features);
        return program;
    }

    /// <summary>Runs the current program for every pixel of the viewport.</summary>
    public void CoverViewport()
    {
        gl.Disable(EnableCap.CullFace);
        gl.BindVertexArray(emptyVertexArray);
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
    }

    public void Dispose()
    {
        allPrograms.ForEach(program => program.Dispose());
        gl.DeleteVertexArray(emptyVertexArray);
    }

    private ShaderProgram CompileForMesh(MeshFeatures features)
    {
        // "Skinned, FourBones" becomes SKINNED and FOUR_BONES.
        string[] names = features.ToString().Split(", ");
        string[] macros = Array.ConvertAll(names, name => WordStart().Replace(name, "_$0").ToUpperInvariant());
        return Compile("mesh.vert", "mesh.frag", macros);
    }

    private ShaderProgram Compile(string vertexFile, string fragmentFile, params string[] macros)
    {
        string defines = quality.Defines + string.Concat(macros.Select(macro => $"#define {macro}\n"));
        var program = new ShaderProgram(gl, vertexFile, fragmentFile, defines);
        allPrograms.Add(program);
        return program;
    }

    /// <summary>Finds each capital letter inside a name.</summary>
    [GeneratedRegex("(?<!^)[A-Z]")]
    private static partial Regex WordStart();
}
