using Silk.NET.OpenGL;

namespace Orvane.Desktop;

/// <summary>One compiled pair of the shaders beside this file, with its uniforms looked up once.</summary>
internal sealed unsafe class ShaderProgram : IDisposable
{
    public const int PictureSlot = 0,
        NoiseSlot = 1,
        ShadowSlot = 2,
        HaloSlot = 3,
        WideHaloSlot = 4;

    private readonly Gl gl;
    private readonly uint id;
    private readonly int sceneAt,
        viewProjectionAt,
        shadowMatrixAt,
        lookAt;
    private int sceneStamp = -1;

    public ShaderProgram(Gl gl, string vertexFile, string fragmentFile, string defines)
    {
        string shared =
            defines
            + Source("scene.glsl")
            + (vertexFile == "mesh.vert" ? Source("light.glsl") + Source("between.glsl") : "");
        string Stage(string direction, string file) =>
            $"#version 330\n#define BETWEEN {direction}\n{shared}{Source(file)}";
        (this.gl, id) = (gl, gl.CreateProgram(Stage("out", vertexFile), Stage("in", fragmentFile)));
        sceneAt = gl.GetUniformLocation(id, "scene");
        viewProjectionAt = gl.GetUniformLocation(id, "viewProjection");
        shadowMatrixAt = gl.GetUniformLocation(id, "shadowMatrix");
        lookAt = gl.GetUniformLocation(id, "look");
        gl.UseProgram(id);
        (string, int)[] samplers =
        [
            ("picture", PictureSlot),
            ("noise", NoiseSlot),
            ("shadowMap", ShadowSlot),
            ("halo", HaloSlot),
            ("wideHalo", WideHaloSlot),
        ];
        foreach (var (name, slot) in samplers)
            gl.Uniform1(gl.GetUniformLocation(id, name), slot);
    }

    public void Use() => gl.UseProgram(id);

    public void Use(SceneUniforms scene)
    {
        Use();
        if (sceneStamp == scene.Stamp)
            return;
        sceneStamp = scene.Stamp;
        Set(sceneAt, scene.Values);
        var (viewProjection, shadow) = (scene.ViewProjection, scene.ShadowMatrix);
        gl.UniformMatrix4(viewProjectionAt, 1, true, (float*)&viewProjection);
        gl.UniformMatrix4(shadowMatrixAt, 1, true, (float*)&shadow);
    }

    public void SetLook(params ReadOnlySpan<Vector4> values) => Set(lookAt, values);

    public void Dispose() => gl.DeleteProgram(id);

    private void Set(int location, ReadOnlySpan<Vector4> values)
    {
        fixed (Vector4* first = values)
            gl.Uniform4(location, (uint)values.Length, (float*)first);
    }

    private static string Source(string file)
    {
        using var reader = new StreamReader(typeof(ShaderProgram).Assembly.GetManifestResourceStream($"World/{file}")!);
        return reader.ReadToEnd();
    }
}
