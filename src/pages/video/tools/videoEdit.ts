/*
 * Orders one of several edits of a video. Values handed over from an earlier task fill the form
 * through given; job then looks up the edit's price and packs the options into text with
 * optionsText. The watermark's address lives beside the options in the form and joins them only in
 * the request.
 */
import type { Clip } from '@/media/upload/clips'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asText } from '@/utils/values'
import { parseJson } from '@/works/records'
import { editNames, type EditName, optionsText, usualOptions } from './edits'

export const videoEdit = defineStudio({
  form: {
    edit: 'ai_subtitle' as EditName,
    options: usualOptions,
    watermark_url: '',
    clip: [] as Clip[],
    source: 'upload' as 'upload' | 'works',
  },
  projects: ['video_edit'],
  takes: {
    given(form, { clips, task_type, edit_options }) {
      // An unknown task_type finds nothing, and the form then keeps its edit and options.
      const edit = editNames.find((name) => name === task_type)
      const { watermark_url, ...options } = parseJson(edit_options)
      // Options handed over win, and those they lack keep the form's values. The spread makes a
      // new object, so usualOptions is not written to.
      if (edit) Object.assign(form, { edit, options: { ...form.options, ...options } })
      form.watermark_url = asText(watermark_url)
      form.clip = clips
    },
  },

  job({ edit, options, watermark_url, clip: [clip] }, prices) {
    return {
      // What the tenant's list leaves out is free, but only once the list is there.
      price: prices.isKnown ? prices.price(['video_edit', 'action', edit], 0) : undefined,
      checks: [!clip && '请先选择视频', hasPoints],
      request: {
        method: 'VideoEdit.CreateTask',
        body: {
          task_type: edit,
          video_url: clip?.url,
          subtitle_style: options.subtitle_style,
          edit_options: optionsText(edit, { ...options, watermark_url }),
        },
      },
      failed: '创建失败',
      success: { toast: '已提交', ending: 'works' },
      // The list of all videos leaves edits out.
      works: { nav: 'works', tab: 'video_edit' },
      report: {
        module_code: 'video_edit',
        module_title: '视频编辑',
        module_icon: '✂️',
        query_api: 'VideoEdit.queryTask',
      },
    }
  },
})
