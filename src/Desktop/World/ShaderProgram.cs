using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>A program for the graphics card, compiled from two of the files in the folder "Shaders".</summary>
internal sealed unsafe class ShaderProgram : IDisposable
{
    /// <summary>The texture slots of the samplers in the shaders.</summary>
    public const int PictureSlot = 0,
        NoiseSlot = 1,
        ShadowSlot = 2,
        NarrowGlowSlot = 3,
        WideGlowSlot = 4;

    private readonly Gl gl;
    private readonly uint program;
    private readonly int sceneLocation,
        viewProjectionLocation,
        shadowMatrixLocation,
        lookLocation;

    /// <summary>Version of the <see cref="SceneUniforms"/> that this program has received last.</summary>
    private int sceneVersion = -1;

    /// <summary>Compiles a program, and finds the variables that the game will set.</summary>
    /// <param name="defines">Macros for both shaders, one in each line.</param>
    public ShaderProgram(Gl gl, string vertexFile, string fragmentFile, string defines)
    {
        this.gl = gl;
        string sharedCode = defines + ReadFile("scene.glsl");
        if (vertexFile == "mesh.vert")
            sharedCode += ReadFile("light.glsl") + ReadFile("between.glsl");

        // The file between.glsl declares the values that the first shader passes to the second one.
        program = gl.CreateProgram(
            $"#version 330\n#define BETWEEN out\n{sharedCode}{ReadFile(vertexFile)}",
            $"#version 330\n#define BETWEEN in\n{sharedCode}{ReadFile(fragmentFile)}"
        );
        sceneLocation = gl.GetUniformLocation(program, "scene");
        viewProjectionLocation = gl.GetUniformLocation(program, "viewProjection");
        shadowMatrixLocation = gl.GetUniformLocation(program, "shadowMatrix");
        lookLocation = gl.GetUniformLocation(program, "look");

        gl.UseProgram(program);
        SetSlot("picture", PictureSlot);
        SetSlot("noise", NoiseSlot);
        SetSlot("shadowMap", ShadowSlot);
        SetSlot("narrowGlow", NarrowGlowSlot);
        SetSlot("wideGlow", WideGlowSlot);
    }

    public void Use() => gl.UseProgram(program);

    /// <summary>Makes this the current program, and uploads the values of the scene if they have changed.</summary>
    public void Use(SceneUniforms scene)
    {
        Use();
        if (sceneVersion == scene.Version)
            return;
        sceneVersion = scene.Version;
        SetVectors(sceneLocation, scene.Values);
        var viewProjection = scene.ViewProjection;
        var shadowMatrix = scene.ShadowMatrix;
        gl.UniformMatrix4(viewProjectionLocation, 1, transpose: true, (float*)&viewProjection);
        gl.UniformMatrix4(shadowMatrixLocation, 1, transpose: true, (float*)&shadowMatrix);
    }

    /// <summary>Sets the array "look" of the shaders. Each shader says what its values mean.</summary>
    public void SetLook(params ReadOnlySpan<Vector4> values) => SetVectors(lookLocation, values);

    public void Dispose() => gl.DeleteProgram(program);

    private void SetSlot(string sampler, int slot) => gl.Uniform1(gl.GetUniformLocation(program, sampler), slot);

    private void SetVectors(int location, ReadOnlySpan<Vector4> values)
    {
        fixed (Vector4* first = values)
            gl.Uniform4(location, (uint)values.Length, (float*)first);
    }

    private static string ReadFile(string name)
    {
        using var stream = typeof(ShaderProgram).Assembly.GetManifestResourceStream($"World/{name}")!;
        using var reader = new StreamReader(stream);
        return reader.ReadToEnd();
    }
}
